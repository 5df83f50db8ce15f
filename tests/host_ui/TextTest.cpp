#include <gmock/gmock.h>

#include "base/Text.h"
#include "host/device/Clipboard.h"
#include "host/device/Input.h"
#include "host/ui/Dropdown.h"
#include "host/ui/InputField.h"
#include "host/ui/Text.h"
#include "host/window/TextComposition.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// Returns the lines of a text at font size 20. Chinese and Japanese characters are then 20 units
/// wide.
std::vector<std::string> BreakLines(std::string_view text, float width,
                                    decltype(LayOutText)& layOut = LayOutText) {
    const FontPtr font = FindFont();
    const TextLayout layout = layOut(text, {.font = font.get(), .size = 20, .maxWidth = width});
    std::vector<std::string> lines;
    std::size_t start = 0;
    for (const auto& line : layout.lines) {
        lines.emplace_back(text.substr(start, line.textEndOffset - start));
        start = line.textEndOffset;
    }
    return lines;
}

struct Texts : UiTest {
    /// Returns the colour of a pixel in a glyph. The position is relative to the glyph's origin, in
    /// multiples of the font size.
    static uint32_t GetPixel(const char* fontName, char32_t codePoint, Vector2 position) {
        constexpr float size = 200;
        const FontPtr font = FindFont(fontName);
        const Atlas::Region& region = font->Draw(font->Find(codePoint, !isBold), size, 0);
        const Bitmap& pixels = region.texture->GetBitmap();
        const Vector2 point = position * size - region.offset;
        const auto x = static_cast<int>(region.uv.min.x * pixels.width + point.x);
        const auto y = static_cast<int>((1 - region.uv.min.y) * pixels.height - point.y);
        return pixels.Row(y)[x];
    }

    /// An argument for `Font::Find`.
    static constexpr bool isBold = true;
    Text& text = *MakeNode<Text>("text", &canvas, {200, 50}).Get<Text>();
};

TEST_F(Texts, LinesBreakAtSpacesAndNewlines) {
    EXPECT_THAT(BreakLines("one two three", 90), ElementsAre("one two ", "three"));
    EXPECT_THAT(BreakLines("one\n\ntwo\n", 90), ElementsAre("one\n", "\n", "two\n", ""));
    EXPECT_EQ(BreakLines("abcdefghijklm", 60).size(), 3u) << "the word doesn't fit into one line";
}

TEST_F(Texts, LinesNeverStartWithCommaOrEndWithOpeningBracket) {
    // Each first line has room for another character.
    EXPECT_THAT(BreakLines("孵化一顆新的蛋，好嗎", 7 * 20),
                ElementsAre("孵化一顆新的", "蛋，好嗎"));
    EXPECT_THAT(BreakLines("タマゴから「ルボ」", 6 * 20), ElementsAre("タマゴから", "「ルボ」"));
}

TEST_F(Texts, PhrasesStayTogetherUnlessThatNeedsAnotherLine) {
    EXPECT_THAT(BreakLines("掲示板はからっぽ。やさしいひとことを書こう", 14 * 20),
                ElementsAre("掲示板はからっぽ。", "やさしいひとことを書こう"));
    EXPECT_THAT(BreakLines("新しい通信環境を確かめる", 8 * 20),
                ElementsAre("新しい通信環境を", "確かめる"));
    EXPECT_THAT(BreakLines("新しい通信環境を確かめる", 7 * 20),
                ElementsAre("新しい通信", "環境を確かめる"));
}

TEST_F(Texts, LinesNeverBreakInsideWords) {
    const struct {
        const char* text;
        std::vector<std::string> words;
    } cases[] = {
        {"今日のプレゼントをすべて受け取れる", {"今日", "プレゼント", "受け取れる"}},
        {"次のバトルでフィーバーが2倍はやくたまる", {"バトル", "フィーバー", "はやく"}},
        {"このチームにはだれもいません。タマゴは「オムレツ」を選ぶ", {"には", "オムレツ」を"}},
        {"寶石或影片可以加快，下一回合恢復魔攻", {"寶石", "影片", "可以", "加快", "回合", "魔攻"}},
        {"請在信件到期前領取今天的禮物 😭👍🏽", {"信件", "到期", "領取", "今天", "禮物", "👍🏽"}},
        {"連續 3 個技能時更強，在活動中取得 3 場三星勝利", {"3 個", "3 場"}},
        {"背包里有宝石和礼物，服务器没有回应", {"背包", "宝石", "礼物", "服务器", "没有"}},
    };
    for (const auto& [text, words] : cases) {
        for (float width = 150; width < 400; width += 10) {
            std::string joinedLines;
            for (const std::string& line : BreakLines(text, width, LayOutBalancedText))
                joinedLines += line + "/";
            for (const std::string& word : words)
                EXPECT_THAT(joinedLines, HasSubstr(word)) << "at width " << width;
        }
    }
}

TEST_F(Texts, MarkupDoesNotBreakWords) {
    const FontPtr font = FindFont();
    for (const char* const text :
         {"one <b>two</b> <color=#ffcc00>three</color>s", "孵化<b>一顆</b>新的<b>寶石</b>"}) {
        for (float width = 70; width < 200; width += 10) {
            const TextLayout layout = LayOutText(
                text, {.font = font.get(), .size = 20, .maxWidth = width, .isRichText = true});
            EXPECT_FALSE(layout.HasBrokenWords()) << text << " at " << width;
        }
    }
}

TEST_F(Texts, GraphemeClustersFormOneGlyph) {
    const struct {
        const char* description;
        const char* text;
        std::size_t glyphCount;
    } cases[] = {
        {"a skin tone", "👍🏽", 1},
        {"a family", "👨‍👩‍👧", 1},
        {"two flags", "🇻🇳🇯🇵", 2},
        {"a keycap", "1️⃣", 1},
        {"a heart", "❤️", 1},
        {"two ideographs, one of them a variant", "葛󠄀城", 2},
        {"two characters and two invisible ones", "a\u200B1\uFE0F", 2},
    };
    const FontPtr font = FindFont();
    for (const auto& [description, text, glyphCount] : cases) {
        const TextLayout layout = LayOutText(text, {.font = font.get()});
        EXPECT_EQ(layout.glyphs.size(), glyphCount) << description;
        for (const auto& positionedGlyph : layout.glyphs)
            EXPECT_NE(positionedGlyph.glyph.index, 0u) << "missing glyph in " << description;
    }
}

TEST_F(Texts, DigitsAndLettersUseSameFontFile) {
    // The emoji font also contains digits, for keycaps.
    const FontPtr font = FindFont();
    EXPECT_EQ(font->Find('1', !isBold).faceIndex, font->Find('a', !isBold).faceIndex);
}

TEST_F(Texts, KerningMatchesFontData) {
    const auto kerning = [](const char* fontName, char32_t left, char32_t right) {
        const FontPtr font = FindFont(fontName);
        return font->Kerning(font->Find(left, !isBold), font->Find(right, !isBold));
    };
    EXPECT_NEAR(kerning("Round", U'T', U'o'), -0.12f, 0.001f);
    EXPECT_NEAR(kerning("Round Triumph", U'A', U'V'), -0.03f, 0.001f);
    EXPECT_EQ(kerning("Round", U'ア', U'ノ'), 0) << "Japanese characters all have the same width";
}

TEST_F(Texts, OverlappingContoursMergeAndHolesRemain) {
    constexpr uint32_t filled = 0xFFFFFFFF;
    constexpr uint32_t empty = 0;
    EXPECT_EQ(GetPixel("Round Triumph", U'đ', {0.47f, 0.56f}), filled)
        << "the stem and the bar overlap here";
    EXPECT_EQ(GetPixel("Round Title", U'營', {0.278f, 0.562f}), empty) << "between two strokes";
    EXPECT_EQ(GetPixel("Round", U'Ḋ', {0.357f, 0.378f}), empty) << "inside the bowl";
    EXPECT_EQ(GetPixel("Round", U'🏑', {0.887f, 0.007f}), empty) << "inside the separate ring";
}

TEST_F(Texts, BalancedTextAvoidsSingleWordLastLines) {
    EXPECT_THAT(BreakLines("めずらしいほどある", 8 * 20), ElementsAre("めずらしいほどあ", "る"));
    EXPECT_THAT(BreakLines("めずらしいほどある", 8 * 20, LayOutBalancedText),
                ElementsAre("めずらしい", "ほどある"));
    EXPECT_THAT(BreakLines("めずらしい、ほどがある", 10 * 20, LayOutBalancedText),
                ElementsAre("めずらしい、", "ほどがある"));
    EXPECT_THAT(BreakLines("Shield for 2 hours", 130), ElementsAre("Shield for 2 ", "hours"));
    EXPECT_THAT(BreakLines("Shield for 2 hours", 130, LayOutBalancedText),
                ElementsAre("Shield for ", "2 hours"));

    // Each paragraph is balanced separately, and only if that is necessary.
    EXPECT_THAT(
        BreakLines("めずらしいほどある\nめずらしいほどあるもの", 8 * 20, LayOutBalancedText),
        ElementsAre("めずらしい", "ほどある\n", "めずらしいほどあ", "るもの"));
}

TEST_F(Texts, PreferredHeightUpdatesImmediately) {
    text.SetText("one");
    const float lineHeight = text.PreferredHeight();
    EXPECT_NEAR(lineHeight, text.FontSize() * text.GetFont()->LineHeight(), 0.01);
    text.SetText("one\ntwo\nthree");
    EXPECT_NEAR(text.PreferredHeight(), 3 * lineHeight, 0.01);

    text.SetText("a longer text that needs some lines");
    const float wideHeight = text.PreferredHeight();
    text.GetRectTransform().SetSize({100, 50});
    EXPECT_GT(text.PreferredHeight(), wideHeight);
}

TEST_F(Texts, TextFitsIntoOneLineAtItsPreferredWidth) {
    text.SetText("one");
    const float lineHeight = text.PreferredHeight();
    text.SetText("a longer text that needs some lines");
    text.GetRectTransform().SetSize({text.PreferredWidth(), 50});
    EXPECT_NEAR(text.PreferredHeight(), lineHeight, 0.01);
}

TEST_F(Texts, MarkupAppliesOnlyToRichText) {
    const FontPtr font = FindFont();
    TextStyle style{.font = font.get(), .size = 20};
    const std::string markup = "a<size=40>b</size><color=#ff0000>c</color>d";
    EXPECT_EQ(LayOutText(markup, style).glyphs.size(), markup.size());

    style.isRichText = true;
    const auto glyphs = LayOutText(markup, style).glyphs;
    ASSERT_EQ(glyphs.size(), 4u);
    EXPECT_EQ(glyphs[1].size, 40);
    EXPECT_EQ(glyphs[2].size, 20);
    EXPECT_EQ(glyphs[2].color, (Color{1, 0, 0, 1}));
    EXPECT_FALSE(glyphs[3].color);

    style.scale = 0.5f;
    EXPECT_EQ(LayOutText(markup, style).glyphs[1].size, 20) << "marked text is scaled, too";
}

TEST_F(Texts, InvalidTagsAreShownAsText) {
    const FontPtr font = FindFont();
    const std::string invalidTags = "</b><size=x>";
    const TextLayout layout =
        LayOutText("<b>a</b>" + invalidTags, {.font = font.get(), .isRichText = true});
    EXPECT_EQ(layout.glyphs.size(), 1 + invalidTags.size()) << "the valid tags are still hidden";
}

/// A fixture with a text field on a page.
struct InputFields : UiTest {
    InputField& CreateInputField() {
        Node& area = MakeNode("area", &page, {300, 40});
        auto& textComponent = *MakeNode<Text>("text", &area, {300, 40}).Get<Text>();
        textComponent.SetAlignment(Text::Alignment::Left);
        textComponent.SetRaycastTarget(false);
        Node& fieldNode = MakeNode<Image>("field", &page, {300, 40});
        fieldNode.Get<Image>()->SetRaycastTarget(true);
        auto& newField =
            static_cast<InputField&>(fieldNode.AddPendingComponent(TypeOf<InputField>()));
        newField.SetTextComponent(&textComponent);
        fieldNode.FinishCreation();
        return newField;
    }

    void Type(KeyboardEvent event) {
        input.Type(std::move(event));
        app.AdvanceFrame();
    }
    void Type(std::string_view text) { Type(KeyboardEvent{.text = std::string(text)}); }
    void Type(Key key) { Type(KeyboardEvent{.text = {}, .key = key}); }
    void TypeWithShift(Key key) {
        Type(KeyboardEvent{.text = {}, .key = key, .isShiftHeld = true});
    }
    /// Types a keyboard shortcut, e.g. 'c' for copy.
    void Command(char letter) { Type(KeyboardEvent{.text = {}, .command = letter}); }
    /// Shows text that an input method is still composing.
    void Compose(std::string text) {
        Type(KeyboardEvent{.text = std::move(text), .isComposing = true});
    }
    /// Presses keys at the end of a text. In the result, "|" marks the caret.
    std::string Edit(std::string_view initialText, std::initializer_list<Key> keys,
                     bool control = false) {
        field->SetText(initialText);
        for (const Key key : keys)
            input.Type(KeyboardEvent{.text = {}, .key = key, .isControlHeld = control});
        Type("|");
        return field->GetText();
    }

    Node& OpenPopup() {
        Node& popup = MakeNode("popup", &canvas, {300, 40});
        Service<EventSystem>().PushFocusLayer(popup);
        app.AdvanceFrame();
        return popup;
    }

    Input& input = Service<Input>();
    Node& page = MakeNode("page", &canvas, {300, 40});
    InputField* const field = &CreateInputField();
    Finger finger;
};

TEST_F(InputFields, TypedTextIsInsertedAtCaret) {
    Type("lost");
    EXPECT_EQ(field->GetText(), "") << "the field isn't focused yet";

    finger.Tap(field->GetNode());
    EXPECT_TRUE(field->IsFocused());
    EXPECT_TRUE(input.IsTextInputActive());
    Type("Tiếng");
    Type(Key::Left);
    Type(Key::Left);
    Type(Key::Backspace);
    Type("ệ");
    EXPECT_EQ(field->GetText(), "Tiệng");
}

TEST_F(InputFields, ShortcutsCopyPasteAndCutSelection) {
    field->Focus();
    Type("gà");
    TypeWithShift(Key::Left);
    Command('c');
    Type(Key::End);
    Command('v');
    EXPECT_EQ(field->GetText(), "gàà");

    Command('a');
    Command('x');
    EXPECT_EQ(field->GetText(), "");
    EXPECT_EQ(Service<Clipboard>().Text(), "gàà");
}

TEST_F(InputFields, TextBeyondCharacterLimitIsIgnored) {
    field->Focus();
    field->SetCharacterLimit(4);
    Type("ab🥚🥚");
    EXPECT_EQ(field->GetText(), "ab🥚") << "an emoji counts as two characters";
}

TEST_F(InputFields, BackspaceDeletesWholeEmoji) {
    field->Focus();
    Type("ab👨‍👩‍👧❤️");
    Type(Key::Backspace);
    EXPECT_EQ(field->GetText(), "ab👨‍👩‍👧");
    Type(Key::Backspace);
    EXPECT_EQ(field->GetText(), "ab");
}

TEST_F(InputFields, PreeditTextIsReplaced) {
    field->Focus();
    Type("Minh ");
    Compose("ni");
    Compose("nihon");
    EXPECT_EQ(field->GetText(), "Minh nihon");
    Type("日本");
    EXPECT_EQ(field->GetText(), "Minh 日本");

    Compose("x");
    Compose("");
    Compose("Nguyên");
    EXPECT_EQ(field->GetText(), "Minh 日本Nguyên");
}

TEST_F(InputFields, PreeditTextIsKeptWhenCompositionEnds) {
    field->Focus();
    Compose("Nguyê");
    Type(Key::Left);
    Compose("a");
    EXPECT_EQ(field->GetText(), "Nguyaê");

    std::string finalText;
    const auto subscription =
        field->EditEnded.Subscribe([&](const std::string& text) { finalText = text; });
    const Vector2 background(1, 1);
    finger.Tap(background);
    EXPECT_EQ(finalText, "Nguyaê");
}

/// A fixture with a text field that receives its text from an input method.
struct InputMethods : InputFields {
    InputMethods() { field->Focus(); }

    /// Moves the caret while text is being composed. The text stays in the field, but the input
    /// method may still send it.
    void MoveCaretLeft() {
        method.Finish();
        Type(Key::Left);
    }
    /// Returns the field's text in the next frame.
    const std::string& GetText() {
        app.AdvanceFrame();
        return field->GetText();
    }

    TextComposition method;
};

TEST_F(InputMethods, CommittedTextReplacesPreeditText) {
    method.Show("ni");
    method.Show("nihon");
    method.Show("");
    method.InsertText("日本");
    EXPECT_EQ(GetText(), "日本");
}

TEST_F(InputMethods, AbandonedTextIsNotInsertedAgain) {
    method.Show("nihon");
    MoveCaretLeft();
    method.Show("");
    // The text arrives late, in parts and mixed with new text.
    method.InsertText("ni");
    method.InsertText("x");
    method.InsertText("hon");
    EXPECT_EQ(GetText(), "nihoxn");
}

TEST_F(InputMethods, TextOfNewKeyPressIsInserted) {
    method.Show("a");
    MoveCaretLeft();
    method.OnKeyPress();
    method.InsertText("a");
    EXPECT_EQ(GetText(), "aa");
}

TEST_F(InputMethods, NewTextMayStartLikeAbandonedText) {
    method.Show("ai");
    MoveCaretLeft();
    method.Show("a");
    method.InsertText("a");
    method.InsertText("x");
    EXPECT_EQ(GetText(), "aaxi");
}

TEST_F(InputMethods, TextCommittedByWindowIsNotInsertedAgain) {
    method.Show("ni");
    // The window does this when it loses the focus.
    EXPECT_TRUE(method.Commit());
    EXPECT_FALSE(method.Finish());
    method.InsertText("ni");
    method.InsertText("hon");
    EXPECT_EQ(GetText(), "nihon");
}

TEST_F(InputFields, TabMovesFocusForwardAndBack) {
    const InputField& second = CreateInputField();
    CreateInputField().SetInteractable(false);
    const InputField& last = CreateInputField();
    field->Focus();

    // All of this happens within one long frame.
    input.Type("id");
    input.Type(Key::Tab);
    input.Type("word");
    app.AdvanceFrame();
    EXPECT_EQ(field->GetText(), "id");
    EXPECT_EQ(second.GetText(), "word");

    Type(Key::Tab);
    EXPECT_TRUE(last.IsFocused()) << "the disabled field is skipped";
    EXPECT_TRUE(input.IsTextInputActive());
    Type(Key::Tab);
    EXPECT_TRUE(field->IsFocused());
    TypeWithShift(Key::Tab);
    EXPECT_TRUE(last.IsFocused());
}

TEST_F(InputFields, PopupTakesFocusAndRestoresItOnClose) {
    field->Focus();
    Type("Hello");
    Type(Key::Left);
    Compose("ni");

    Node& popup = OpenPopup();
    Type("lost");
    EXPECT_TRUE(input.IsTextInputActive()) << "the next key press is text again, not a shortcut";

    popup.Destroy();
    app.AdvanceFrame();
    Type("!");
    EXPECT_EQ(field->GetText(), "Hellni!o") << "the caret and the composed text are kept";
    EXPECT_TRUE(input.IsTextInputActive());
}

TEST_F(InputFields, ClosingOtherPopupsKeepsFocus) {
    field->Focus();
    Node& lowerPopup = OpenPopup();
    Node& popup = OpenPopup();
    InputField& innerField = CreateInputField();
    innerField.GetNode().SetParent(&popup);
    innerField.Focus();
    Type("word");
    Type(Key::Left);
    Node& upperPopup = OpenPopup();

    lowerPopup.Destroy();
    upperPopup.Destroy();
    app.AdvanceFrame();
    Type("|");
    EXPECT_EQ(innerField.GetText(), "wor|d");

    popup.Destroy();
    app.AdvanceFrame();
    Type("!");
    EXPECT_EQ(field->GetText(), "!");
}

TEST_F(InputFields, FieldBehindPopupReceivesNoText) {
    OpenPopup();
    // A chat does this after sending a message, so that the player can type the next one.
    field->Focus();
    Type("lost");
    EXPECT_EQ(field->GetText(), "");
}

TEST_F(InputFields, FieldLosesFocusWhenItsPageCloses) {
    Node& popup = OpenPopup();
    field->Focus();

    // The page closes together with the popup.
    popup.Destroy();
    page.SetActive(false);
    app.AdvanceFrame();
    page.SetActive(true);
    app.AdvanceFrame();
    EXPECT_FALSE(field->IsFocused());
}

/// A fixture with a text field that has lost the focus because the player tapped a button.
struct PreviousFocus : InputFields {
    PreviousFocus() {
        finger.Tap(field->GetNode());
        finger.Tap(button);
        EXPECT_FALSE(field->IsFocused());
        EXPECT_FALSE(input.IsTextInputActive());
    }
    /// Opens and closes a popup. Returns true if the field is focused afterwards.
    bool IsRestoredAfterPopup() {
        Node& popup = OpenPopup();
        app.RunFor(0.5);
        popup.Destroy();
        app.RunFor(0.1);
        return field->IsFocused();
    }

    Node& button = MakeNode<Image, Button>("button", &canvas, {50, 50}, {0, 300});
};

TEST_F(PreviousFocus, IsRestoredIfTapOpenedPopup) {
    EXPECT_TRUE(IsRestoredAfterPopup()) << "for example after a message about missing input";
}

TEST_F(PreviousFocus, IsLostAfterSecondTap) {
    finger.Tap(button);
    EXPECT_FALSE(IsRestoredAfterPopup());
}

TEST_F(PreviousFocus, IsLostWhenPageCloses) {
    page.SetActive(false);
    page.SetActive(true);
    EXPECT_FALSE(IsRestoredAfterPopup());
}

TEST_F(InputFields, FieldAcceptsTextWhilePageIsSlidingIn) {
    page.Add<CanvasGroup>().SetInteractable(false);
    field->Focus();
    Type("q");
    EXPECT_EQ(field->GetText(), "q");
}

TEST_F(InputFields, DisabledFieldCannotBeFocused) {
    field->SetInteractable(false);
    field->Focus();
    EXPECT_FALSE(field->IsFocused());
}

TEST_F(TemplateFiles, FocusKeepingFieldIgnoresTapsOnBackground) {
    const Node& page = Load(R"({
        "/Field": { "size": [99, 9], "Image": {}, "InputField": { "keepsKeys": true } },
        "/Other": { "size": [99, 9], "y": 99, "Image": {}, "InputField": {} }
    })");
    auto& field = *page.Find("Field")->Get<InputField>();
    field.Focus();

    const Vector2 background(9, 9);
    Finger().Tap(background);
    EXPECT_TRUE(field.IsFocused());

    Finger().Tap(*page.Find("Other"));
    EXPECT_FALSE(field.IsFocused());
}

TEST_F(InputFields, PastingIntoOneLineKeepsWordsSeparate) {
    field->Focus();
    for (const auto& [copied, pasted] : {std::pair{"Mochi\r\nthe\tegg", "Mochi the egg"},
                                         {"one \n\n  two", "one two"},
                                         {" two  blanks ", " two  blanks "},
                                         {"\tpassword\n", "password"},
                                         {"\n", ""}}) {
        field->SetText("");
        Service<Clipboard>().SetText(copied);
        Command('v');
        EXPECT_EQ(field->GetText(), pasted);
    }
}

TEST_F(TemplateFiles, MultilineFieldsPasteTabsAsSpaces) {
    auto& field = *Load(R"({"size": [9, 9], "InputField": {"multiLine": true}})").Get<InputField>();
    field.Focus();
    Service<Clipboard>().SetText("Mochi\tthe egg\n\tand\vCindle");
    Service<Input>().Type(KeyboardEvent{.text = {}, .command = 'v'});
    app.AdvanceFrame();
    EXPECT_EQ(field.GetText(), "Mochi the egg\n and Cindle");
}

/// Holds down the Enter key until it has repeated twice.
void HoldEnter() {
    auto& input = Service<Input>();
    input.Type(Key::Enter);
    for (int i = 0; i < 2; ++i)
        input.Type(KeyboardEvent{.text = {}, .key = Key::Enter, .isRepeat = true});
    Application::Current().AdvanceFrame();
}

TEST_F(InputFields, HeldEnterSubmitsTextOnce) {
    std::vector<std::string> submittedTexts;
    const auto subscription = field->EditEnded.Subscribe(
        [&](const std::string& text) { submittedTexts.push_back(text); });
    field->Focus();
    Type("egg");
    HoldEnter();
    EXPECT_THAT(submittedTexts, ElementsAre("egg"));
    EXPECT_EQ(field->GetText(), "egg");
    EXPECT_TRUE(field->IsFocused());
    EXPECT_TRUE(input.IsTextInputActive());
}

TEST_F(TemplateFiles, HeldEnterAddsLinesToMultilineField) {
    auto& field = *Load(R"({"size": [9, 9], "InputField": {"multiLine": true}})").Get<InputField>();
    int submissionCount = 0;
    const auto subscription =
        field.EditEnded.Subscribe([&](const std::string&) { ++submissionCount; });
    field.Focus();
    HoldEnter();
    EXPECT_EQ(field.GetText(), "\n\n\n");
    EXPECT_EQ(submissionCount, 0);
}

TEST_F(InputFields, ControlMovesAndDeletesByWord) {
    finger.Tap(field->GetNode());
    constexpr bool control = true;
    EXPECT_EQ(Edit("Hello, little egg ", {Key::Left}, control), "Hello, little |egg ");
    EXPECT_EQ(Edit("Hello, little egg", {Key::Backspace}, control), "Hello, little |");
    EXPECT_EQ(Edit("今日は友達と遊びます", {Key::Backspace}, control), "今日は友達と|");
    EXPECT_EQ(Edit("Chào 👨‍👩‍👧", {Key::Backspace}, control), "Chào |");
    EXPECT_EQ(Edit("one", {Key::Home, Key::Right}, control), "one|");
    EXPECT_EQ(Edit("one\ntwo", {Key::Home}, control), "one\n|two") << "Home isn't affected";
}

TEST_F(InputFields, HomeAndEndMoveWithinLine) {
    finger.Tap(field->GetNode());
    EXPECT_EQ(Edit("one", {Key::Home}), "|one");
    EXPECT_EQ(Edit("one\ntwo", {Key::Home}), "one\n|two");
    EXPECT_EQ(Edit("one\n", {Key::Home}), "one\n|");
    EXPECT_EQ(Edit("one\n", {Key::Up, Key::End}), "one|\n");
}

TEST_F(InputFields, LongTextScrollsToKeepCaretVisible) {
    // The field is 300 units wide, and in the middle of the screen.
    constexpr float rightEdge = screenCenter.x + 150;
    const auto getCaretX = [&] {
        const Text& text = *page.Find("area/text")->Get<Text>();
        const Rect caret = text.GetCaretRect(field->GetText().size());
        return text.GetRectTransform().LocalToScreen(caret.min).x;
    };
    finger.Tap(field->GetNode());
    Type("short");
    const float initialX = getCaretX();
    EXPECT_LT(initialX, rightEdge - 100);

    Type(std::string(80, 'w'));
    EXPECT_NEAR(getCaretX(), rightEdge, 1);

    Command('a');
    Type("short");
    EXPECT_NEAR(getCaretX(), initialX, 1);
}

TEST_F(InputFields, HitTestBesideLineReturnsCharacterBoundary) {
    auto& text = *page.Find("area/text")->Get<Text>();
    text.SetWordWrap(true);
    text.GetRectTransform().SetSizeDelta({300, 200});
    field->SetText("孵化一顆新的蛋孵化一顆新的蛋");

    constexpr float rightEdge = 150;
    const std::size_t offset = text.FindByteOffset({rightEdge, text.GetCaretRect(0).Center().y});
    EXPECT_GT(offset, 0u);
    EXPECT_LT(offset, field->GetText().size());
    EXPECT_TRUE(IsValidUtf8(field->GetText().substr(offset)));
}

TEST_F(TemplateFiles, CaretHeightMatchesShrunkLine) {
    auto& text = *Load(R"({"size": [200, 60], "Text": {"shrink": true}})").Get<Text>();
    text.SetText("one\ntwo\nthree");
    constexpr std::size_t firstLineStart = 0, secondLineStart = 4;
    const Rect firstCaret = text.GetCaretRect(firstLineStart);
    const Rect secondCaret = text.GetCaretRect(secondLineStart);
    EXPECT_NEAR(firstCaret.min.y, secondCaret.max.y, 1);
    const Vector2 oneLineUp(0, secondCaret.Height());
    EXPECT_EQ(text.FindByteOffset(secondCaret.Center() + oneLineUp), firstLineStart);
}

TEST_F(TemplateFiles, LongWordIsTruncatedNotWrapped) {
    auto& text = *Load(R"({"size": [200, 40], "Text": {"shrink": true}})").Get<Text>();
    text.SetText("Willow");
    EXPECT_EQ(text.Layout().glyphs.size(), 6u);

    text.SetText(std::string(30, 'W'));
    const TextLayout& layout = text.Layout();
    EXPECT_EQ(layout.lines.size(), 1u);
    EXPECT_LE(layout.size.x, 200);
    EXPECT_LT(layout.glyphs.size(), 30u);
    EXPECT_GT(layout.glyphs.size(), 8u) << "the text is also shrunk, so that more of it fits";
}

TEST_F(TemplateFiles, NameShrinksBeforeItWraps) {
    auto& text =
        *Load(R"({"size": [200, 60], "Text": {"size": 30, "shrink": true, "hasName": true}})")
             .Get<Text>();
    const struct {
        std::string name;
        std::size_t lineCount;
        bool hasBrokenWords;
    } cases[] = {{"Willow and Wren", 1, false},
                 {"Willow of the Northern Sea", 2, false},
                 {std::string(20, 'W'), 2, true}};
    for (const auto& [name, lineCount, hasBrokenWords] : cases) {
        text.SetText(name);
        const TextLayout& layout = text.Layout();
        EXPECT_EQ(layout.glyphs.size(), name.size()) << name << " is truncated";
        EXPECT_EQ(layout.lines.size(), lineCount) << name;
        EXPECT_EQ(layout.HasBrokenWords(), hasBrokenWords) << name;
        EXPECT_GE(layout.glyphs.front().size, 20) << name << " shrinks by more than a third";
    }
}

}  // namespace
}  // namespace ruvo::host
