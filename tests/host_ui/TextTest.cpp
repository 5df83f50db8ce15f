#include <gmock/gmock.h>

#include "host/device/Clipboard.h"
#include "host/device/Input.h"
#include "host/ui/Dropdown.h"
#include "host/ui/InputField.h"
#include "host/ui/Text.h"
#include "host/window/TextComposition.h"
#include "tests/host_ui/Fixture.h"

namespace ruvo::host {
namespace {

using testing::Contains;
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

/// Lays out text that may contain tags. Can be passed to `BreakLines`.
TextLayout LayOutMarkup(std::string_view text, const TextStyle& style) {
    TextStyle richStyle = style;
    richStyle.isRichText = true;
    return LayOutText(text, richStyle);
}

struct Texts : UiTest {
    /// Returns the opacity of a pixel in a glyph, from 0 to 255. The position is relative to the
    /// glyph's origin, in multiples of the font size.
    static uint32_t GetOpacity(const char* fontName, char32_t codePoint, Vector2 position) {
        constexpr float size = 200;
        const FontPtr font = FindFont(fontName);
        const Atlas::Region& region = font->Draw(font->Find(codePoint, isBold), size, 0);
        const Bitmap& pixels = region.texture->GetBitmap();
        const Vector2 point = position * size - region.offset;
        const auto x = static_cast<int>(region.uv.min.x * pixels.width + point.x);
        const auto y = static_cast<int>((1 - region.uv.min.y) * pixels.height - point.y);
        return pixels.Row(y)[x] >> 24;
    }

    static float GetKerning(const char* fontName, char32_t left, char32_t right) {
        const FontPtr font = FindFont(fontName);
        return font->Kerning(font->Find(left, isBold), font->Find(right, isBold));
    }
    /// Returns the width of a line at the font size that `BreakLines` uses.
    static float GetWidth(std::string_view line) {
        const FontPtr font = FindFont();
        return LayOutText(line, {.font = font.get(), .size = 20}).size.x;
    }

    /// An argument for `Font::Find`.
    static constexpr bool isBold = false;
    Text& text = *MakeNode<Text>("text", &canvas, {200, 50}).Get<Text>();
};

TEST_F(Texts, LinesBreakAtSpaces) {
    EXPECT_THAT(BreakLines("one two three", 90), ElementsAre("one two ", "three"));
}

TEST_F(Texts, LinesBreakAtNewlines) {
    EXPECT_THAT(BreakLines("one\n\ntwo\n", 90), ElementsAre("one\n", "\n", "two\n", ""));
}

TEST_F(Texts, WordThatDoesNotFitIntoLineIsBroken) {
    EXPECT_THAT(BreakLines("abcdefghijklm", 60), ElementsAre("abcde", "fghijkl", "m"));
}

TEST_F(Texts, LinesNeverStartWithComma) {
    // The first line has room for another character.
    EXPECT_THAT(BreakLines("孵化一顆新的蛋，好嗎", 7 * 20),
                ElementsAre("孵化一顆新的", "蛋，好嗎"));
}

TEST_F(Texts, LinesNeverEndWithOpeningBracket) {
    EXPECT_THAT(BreakLines("タマゴから「ルボ」", 6 * 20), ElementsAre("タマゴから", "「ルボ」"));
}

TEST_F(Texts, PhrasesStayTogetherUnlessThatNeedsAnotherLine) {
    EXPECT_THAT(BreakLines("掲示板はからっぽ。やさしいひとことを書こう", 14 * 20),
                ElementsAre("掲示板はからっぽ。", "やさしいひとことを書こう"));
    EXPECT_THAT(BreakLines("新しい通信環境を確かめる", 8 * 20),
                ElementsAre("新しい通信環境を", "確かめる"));
    // In such narrow lines, whole phrases would need a third one.
    EXPECT_THAT(BreakLines("新しい通信環境を確かめる", 7 * 20),
                ElementsAre("新しい通信", "環境を確かめる"));
}

/// Fails if a line breaks within one of the given parts of a text, at any width.
void ExpectUnbroken(const char* text, std::initializer_list<const char*> parts) {
    for (float width = 150; width < 400; width += 10) {
        const auto lines = BreakLines(text, width, LayOutBalancedText);
        for (const char* const part : parts)
            ASSERT_THAT(lines, Contains(HasSubstr(part))) << "at width " << width;
    }
}

TEST_F(Texts, LinesNeverBreakInsideWords) {
    ExpectUnbroken("今日のプレゼントをすべて受け取れる", {"今日", "プレゼント", "受け取れる"});
    ExpectUnbroken("次のバトルでフィーバーが2倍はやくたまる", {"バトル", "フィーバー", "はやく"});
    ExpectUnbroken("寶石或影片可以加快，下一回合恢復魔攻",
                   {"寶石", "影片", "可以", "加快", "回合", "魔攻"});
    ExpectUnbroken("請在信件到期前領取今天的禮物", {"信件", "到期", "領取", "今天", "禮物"});
    ExpectUnbroken("背包里有宝石和礼物，服务器没有回应",
                   {"背包", "宝石", "礼物", "服务器", "没有"});
}

TEST_F(Texts, LinesNeverBreakBetweenNumberAndItsUnit) {
    ExpectUnbroken("連續 3 個技能時更強，在活動中取得 3 場三星勝利", {"3 個", "3 場"});
}

TEST_F(Texts, JapaneseParticlesStayWithTheirWords) {
    ExpectUnbroken("このチームにはだれもいません。タマゴは「オムレツ」を選ぶ",
                   {"チームには", "オムレツ」を"});
}

TEST_F(Texts, LinesNeverBreakInsideEmoji) {
    ExpectUnbroken("請在信件到期前領取今天的禮物 😭👍🏽", {"👍🏽"});
}

TEST_F(Texts, LinesNeverBreakAtTagInsideWord) {
    const float widthUntilTag = GetWidth("one thr") + 1;
    EXPECT_THAT(BreakLines("one thr<color=#ffcc00>ee</color>", widthUntilTag, LayOutMarkup),
                ElementsAre("one ", "thr<color=#ffcc00>ee</color>"));
    EXPECT_THAT(BreakLines("孵化一顆寶<b>石</b>", 5 * 20, LayOutMarkup),
                ElementsAre("孵化一顆", "寶<b>石</b>"));
}

TEST_F(Texts, WordsBetweenTagsAreNotBroken) {
    const FontPtr font = FindFont();
    const TextLayout layout = LayOutMarkup("孵化<b>一顆</b>新的<b>寶石</b>",
                                           {.font = font.get(), .size = 20, .maxWidth = 2 * 20});
    EXPECT_EQ(layout.lines.size(), 4u);
    EXPECT_FALSE(layout.HasBrokenWords());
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
    EXPECT_EQ(font->Find('1', isBold).faceIndex, font->Find('a', isBold).faceIndex);
}

TEST_F(Texts, KerningMatchesFontData) {
    EXPECT_NEAR(GetKerning("Round", U'T', U'o'), -0.12f, 0.001f);
    EXPECT_NEAR(GetKerning("Round Triumph", U'A', U'V'), -0.03f, 0.001f);
}

TEST_F(Texts, JapaneseCharactersHaveNoKerning) {
    EXPECT_EQ(GetKerning("Round", U'ア', U'ノ'), 0);
}

TEST_F(Texts, OverlappingContoursAreFilled) {
    const Vector2 whereStemAndBarOverlap(0.47f, 0.56f);
    EXPECT_EQ(GetOpacity("Round Triumph", U'đ', whereStemAndBarOverlap), 255u);
}

TEST_F(Texts, HolesInGlyphsAreEmpty) {
    const Vector2 betweenStrokes(0.278f, 0.562f), insideBowl(0.357f, 0.378f);
    const Vector2 insideSeparateRing(0.887f, 0.007f);
    EXPECT_EQ(GetOpacity("Round Title", U'營', betweenStrokes), 0u);
    EXPECT_EQ(GetOpacity("Round", U'Ḋ', insideBowl), 0u);
    EXPECT_EQ(GetOpacity("Round", U'🏑', insideSeparateRing), 0u);
}

TEST_F(Texts, BalancedTextAvoidsVeryShortLastLine) {
    EXPECT_THAT(BreakLines("めずらしいほどある", 8 * 20), ElementsAre("めずらしいほどあ", "る"));
    EXPECT_THAT(BreakLines("めずらしいほどある", 8 * 20, LayOutBalancedText),
                ElementsAre("めずらしい", "ほどある"));
    EXPECT_THAT(BreakLines("Shield for 2 hours", 130), ElementsAre("Shield for 2 ", "hours"));
    EXPECT_THAT(BreakLines("Shield for 2 hours", 130, LayOutBalancedText),
                ElementsAre("Shield for ", "2 hours"));
}

TEST_F(Texts, BalancedTextPrefersBreakAfterComma) {
    EXPECT_THAT(BreakLines("めずらしい、ほどがある", 10 * 20, LayOutBalancedText),
                ElementsAre("めずらしい、", "ほどがある"));
}

TEST_F(Texts, ParagraphsAreOnlyBalancedIfNecessary) {
    EXPECT_THAT(
        BreakLines("めずらしいほどある\nめずらしいほどあるもの", 8 * 20, LayOutBalancedText),
        ElementsAre("めずらしい", "ほどある\n", "めずらしいほどあ", "るもの"));
}

TEST_F(Texts, PreferredHeightIsProportionalToLineCount) {
    text.SetText("one");
    const float lineHeight = text.PreferredHeight();
    EXPECT_NEAR(lineHeight, text.FontSize() * text.GetFont()->LineHeight(), 0.01);
    text.SetText("one\ntwo\nthree");
    EXPECT_NEAR(text.PreferredHeight(), 3 * lineHeight, 0.01);
}

TEST_F(Texts, NarrowTextNeedsMoreHeight) {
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

TEST_F(Texts, MarkupIsShownInPlainText) {
    const FontPtr font = FindFont();
    const std::string markup = "<b>egg</b>";
    EXPECT_EQ(LayOutText(markup, {.font = font.get()}).glyphs.size(), markup.size());
}

TEST_F(Texts, MarkupChangesOnlyEnclosedText) {
    const FontPtr font = FindFont();
    const auto glyphs = LayOutText("<size=40>a</size><color=#ff0000>b</color>c",
                                   {.font = font.get(), .size = 20, .isRichText = true})
                            .glyphs;
    ASSERT_EQ(glyphs.size(), 3u);
    EXPECT_EQ(glyphs[0].size, 40);
    EXPECT_EQ(glyphs[1].size, 20);
    EXPECT_EQ(glyphs[1].color, (Color{1, 0, 0}));
    EXPECT_EQ(glyphs[2].color, std::nullopt);
}

TEST_F(Texts, ScaleAlsoAffectsSizesInMarkup) {
    const FontPtr font = FindFont();
    const TextLayout layout =
        LayOutText("<size=40>a</size>", {.font = font.get(), .isRichText = true, .scale = 0.5f});
    ASSERT_EQ(layout.glyphs.size(), 1u);
    EXPECT_EQ(layout.glyphs[0].size, 20);
}

TEST_F(Texts, InvalidTagsAreShownAsText) {
    const FontPtr font = FindFont();
    const std::string invalidTags = "</b><size=x>";
    const TextLayout layout =
        LayOutText("<b>a</b>" + invalidTags, {.font = font.get(), .isRichText = true});
    EXPECT_EQ(layout.glyphs.size(), 1 + invalidTags.size()) << "valid tags must still be hidden";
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
    /// Presses keys at the end of a text. In the returned text, "|" marks the caret.
    std::string Edit(std::string_view initialText, std::initializer_list<Key> keys,
                     bool isControlHeld = false) {
        field->SetText(initialText);
        for (const Key key : keys)
            Type(KeyboardEvent{.text = {}, .key = key, .isControlHeld = isControlHeld});
        Type("|");
        return field->GetText();
    }
    std::string EditWithControl(std::string_view initialText, std::initializer_list<Key> keys) {
        return Edit(initialText, keys, true);
    }

    /// Returns where the caret is while it is at the end of the field's text.
    float GetScreenXOfTextEnd() const {
        const Text& text = *page.Find("area/text")->Get<Text>();
        const Rect caret = text.GetCaretRect(field->GetText().size());
        return text.GetRectTransform().LocalToScreen(caret.min).x;
    }

    Node& OpenPopup() {
        Node& popup = MakeNode("popup", &canvas, {300, 40});
        Service<EventSystem>().PushFocusLayer(popup);
        app.AdvanceFrame();
        return popup;
    }
    void Close(Node& popup) {
        popup.DestroyImmediate();
        app.AdvanceFrame();
    }

    Input& input = Service<Input>();
    Node& page = MakeNode("page", &canvas, {300, 40});
    InputField* const field = &CreateInputField();
    Finger finger;
};

TEST_F(InputFields, TapSetsFocus) {
    Type("lost");
    EXPECT_EQ(field->GetText(), "");
    finger.Tap(field->GetNode());
    EXPECT_TRUE(field->IsFocused());
    EXPECT_TRUE(input.IsTextInputActive());
    Type("egg");
    EXPECT_EQ(field->GetText(), "egg");
}

TEST_F(InputFields, TextIsEditedAtCaret) {
    field->Focus();
    Type("Tiếng");
    Type(Key::Left);
    Type(Key::Left);
    Type(Key::Backspace);
    Type("ệ");
    EXPECT_EQ(field->GetText(), "Tiệng");
}

TEST_F(InputFields, SelectionCanBeCopied) {
    field->Focus();
    Type("gà");
    TypeWithShift(Key::Left);
    Command('c');
    EXPECT_EQ(Service<Clipboard>().Text(), "à");
    EXPECT_EQ(field->GetText(), "gà");
}

TEST_F(InputFields, SelectionCanBeCut) {
    field->Focus();
    Type("gà");
    Command('a');
    Command('x');
    EXPECT_EQ(Service<Clipboard>().Text(), "gà");
    EXPECT_EQ(field->GetText(), "");
}

TEST_F(InputFields, CopiedTextIsPastedAtCaret) {
    field->Focus();
    Type("eggs");
    Type(Key::Home);
    Service<Clipboard>().SetText("3 ");
    Command('v');
    EXPECT_EQ(field->GetText(), "3 eggs");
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

TEST_F(InputFields, CommittedTextReplacesPreeditText) {
    field->Focus();
    Type("Minh ");
    Compose("ni");
    Compose("nihon");
    EXPECT_EQ(field->GetText(), "Minh nihon");
    Type("日本");
    EXPECT_EQ(field->GetText(), "Minh 日本");
}

TEST_F(InputFields, PreeditTextCanBeWithdrawn) {
    field->Focus();
    Type("Minh ");
    Compose("x");
    Compose("");
    EXPECT_EQ(field->GetText(), "Minh ");
    Compose("Nguyên");
    EXPECT_EQ(field->GetText(), "Minh Nguyên");
}

TEST_F(InputFields, MovingCaretKeepsPreeditText) {
    field->Focus();
    Compose("gg");
    Type(Key::Home);
    Compose("e");
    EXPECT_EQ(field->GetText(), "egg");
}

TEST_F(InputFields, LosingFocusKeepsPreeditText) {
    std::string finalText;
    const auto subscription =
        field->EditEnded.Subscribe([&](const std::string& text) { finalText = text; });
    field->Focus();
    Compose("egg");
    const Vector2 background(1, 1);
    finger.Tap(background);
    EXPECT_EQ(finalText, "egg");
}

/// A fixture with a text field that receives its text from an input method.
struct InputMethods : InputFields {
    InputMethods() { field->Focus(); }

    /// Moves the caret while text is being composed. The text stays in the field, but the input
    /// method may still send it.
    void MoveCaretToStart() {
        method.Finish();
        Type(Key::Home);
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
    MoveCaretToStart();
    method.Show("");
    ASSERT_EQ(GetText(), "nihon") << "moving the caret should keep the text";

    // The text arrives late, in parts and mixed with new text.
    method.InsertText("ni");
    method.InsertText("new ");
    method.InsertText("hon");
    EXPECT_EQ(GetText(), "new nihon");
}

TEST_F(InputMethods, TextOfNewKeyPressIsInserted) {
    method.Show("a");
    MoveCaretToStart();
    method.OnKeyPress();
    method.InsertText("a");
    EXPECT_EQ(GetText(), "aa");
}

TEST_F(InputMethods, NewTextMayStartLikeAbandonedText) {
    method.Show("egg");
    MoveCaretToStart();
    method.Show("e");
    method.InsertText("e");
    method.InsertText(" ");
    EXPECT_EQ(GetText(), "e egg");
}

TEST_F(InputMethods, TextCommittedByWindowIsNotInsertedAgain) {
    method.Show("ni");
    method.Commit();          // by the window, when it loses the focus
    method.Finish();          // by the player's next tap
    method.InsertText("ni");  // is already in the field
    method.InsertText("hon");
    EXPECT_EQ(GetText(), "nihon");
}

TEST_F(InputMethods, CommittingEndsComposition) {
    method.Show("ni");
    EXPECT_TRUE(method.Commit());
    EXPECT_FALSE(method.Finish()) << "there must be no composition left";
}

/// A fixture with four text fields, the third of which is disabled. The first one is focused.
struct Form : InputFields {
    Form() {
        CreateInputField().SetInteractable(false);
        last = &CreateInputField();
        field->Focus();
    }

    const InputField& second = CreateInputField();
    InputField* last = nullptr;
};

TEST_F(Form, TabMovesFocusWithinFrame) {
    input.Type("name");
    input.Type(Key::Tab);
    input.Type("password");
    app.AdvanceFrame();
    EXPECT_EQ(field->GetText(), "name");
    EXPECT_EQ(second.GetText(), "password");
}

TEST_F(Form, TabSkipsDisabledField) {
    Type(Key::Tab);
    Type(Key::Tab);
    EXPECT_TRUE(last->IsFocused());
    EXPECT_TRUE(input.IsTextInputActive());
}

TEST_F(Form, TabReturnsToFirstField) {
    last->Focus();
    Type(Key::Tab);
    EXPECT_TRUE(field->IsFocused());
}

TEST_F(Form, ShiftAndTabMoveFocusBack) {
    TypeWithShift(Key::Tab);
    EXPECT_TRUE(last->IsFocused());
    TypeWithShift(Key::Tab);
    EXPECT_TRUE(second.IsFocused());
}

TEST_F(InputFields, PopupTakesFocusUntilItCloses) {
    field->Focus();
    Node& popup = OpenPopup();
    Type("lost");
    EXPECT_EQ(field->GetText(), "");
    Close(popup);
    Type("egg");
    EXPECT_EQ(field->GetText(), "egg");
}

TEST_F(InputFields, KeyboardStaysOpenBehindPopup) {
    field->Focus();
    OpenPopup();
    EXPECT_TRUE(input.IsTextInputActive())
        << "the field should receive text as soon as the popup closes";
}

TEST_F(InputFields, CaretStaysWhilePopupIsOpen) {
    field->Focus();
    Type("eggs");
    Type(Key::Home);
    Close(OpenPopup());
    Type("3 ");
    EXPECT_EQ(field->GetText(), "3 eggs");
}

TEST_F(InputFields, OpeningPopupKeepsPreeditText) {
    field->Focus();
    Compose("3");
    Close(OpenPopup());
    Type(" eggs");
    EXPECT_EQ(field->GetText(), "3 eggs");
}

TEST_F(InputFields, ClosingOtherPopupsKeepsFocus) {
    Node& lowerPopup = OpenPopup();
    Node& popupWithField = OpenPopup();
    field->GetNode().SetParent(&popupWithField);
    field->Focus();
    Node& upperPopup = OpenPopup();
    Close(lowerPopup);
    Close(upperPopup);
    EXPECT_TRUE(field->IsFocused());
}

TEST_F(InputFields, FocusReturnsOnceAllPopupsHaveClosed) {
    field->Focus();
    Node& lowerPopup = OpenPopup();
    Node& upperPopup = OpenPopup();
    Close(lowerPopup);
    EXPECT_FALSE(field->IsFocused());
    Close(upperPopup);
    EXPECT_TRUE(field->IsFocused());
}

TEST_F(InputFields, FieldBehindPopupReceivesNoText) {
    OpenPopup();
    // A chat does this after sending a message, so that the player can type the next one.
    field->Focus();
    Type("lost");
    EXPECT_EQ(field->GetText(), "");
}

TEST_F(InputFields, PopupDoesNotReturnFocusToClosedPage) {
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
    void OpenAndClosePopup() {
        Node& popup = OpenPopup();
        app.RunFor(0.5);
        Close(popup);
    }

    Node& button = MakeNode<Image, Button>("button", &canvas, {50, 50}, {0, 300});
};

TEST_F(PreviousFocus, IsRestoredIfTapOpenedPopup) {
    // For example, a message about missing input.
    OpenAndClosePopup();
    EXPECT_TRUE(field->IsFocused());
}

TEST_F(PreviousFocus, IsLostAfterSecondTap) {
    finger.Tap(button);
    OpenAndClosePopup();
    EXPECT_FALSE(field->IsFocused());
}

TEST_F(PreviousFocus, IsLostWhenPageCloses) {
    page.SetActive(false);
    page.SetActive(true);
    OpenAndClosePopup();
    EXPECT_FALSE(field->IsFocused());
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

TEST_F(TemplateFiles, FocusKeepingFieldLosesFocusOnlyToOtherField) {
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
    const std::pair<const char*, const char*> cases[] = {
        {"Mochi\r\nthe\tegg", "Mochi the egg"},
        {"one \n\n  two", "one two"},
        {" two  blanks ", " two  blanks "},
        {"\tpassword\n", "password"},
        {"\n", ""},
    };
    for (const auto& [copied, pasted] : cases) {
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
}

TEST_F(InputFields, SubmittingKeepsTextAndFocus) {
    field->Focus();
    Type("egg");
    Type(Key::Enter);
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

TEST_F(InputFields, ControlMovesCaretByWord) {
    field->Focus();
    EXPECT_EQ(EditWithControl("Hello, little egg ", {Key::Left}), "Hello, little |egg ");
    EXPECT_EQ(EditWithControl("little egg", {Key::Home, Key::Right}), "little |egg");
}

TEST_F(InputFields, ControlDeletesWord) {
    field->Focus();
    EXPECT_EQ(EditWithControl("Hello, little egg", {Key::Backspace}), "Hello, little |");
    EXPECT_EQ(EditWithControl("今日は友達と遊びます", {Key::Backspace}), "今日は友達と|");
    EXPECT_EQ(EditWithControl("Chào 👨‍👩‍👧", {Key::Backspace}), "Chào |");
}

TEST_F(InputFields, HomeMovesCaretToStartOfLine) {
    field->Focus();
    EXPECT_EQ(Edit("one", {Key::Home}), "|one");
    EXPECT_EQ(Edit("one\ntwo", {Key::Home}), "one\n|two");
    EXPECT_EQ(Edit("one\n", {Key::Home}), "one\n|");
    EXPECT_EQ(EditWithControl("one\ntwo", {Key::Home}), "one\n|two") << "Ctrl changes nothing";
}

TEST_F(InputFields, EndMovesCaretToEndOfLine) {
    field->Focus();
    EXPECT_EQ(Edit("one\n", {Key::Up, Key::End}), "one|\n");
}

TEST_F(InputFields, LongTextScrollsToKeepCaretVisible) {
    finger.Tap(field->GetNode());
    Type("short");
    const float initialX = GetScreenXOfTextEnd();

    Type(std::string(80, 'w'));
    constexpr float rightEdgeOfField = screenCenter.x + 300 / 2;
    EXPECT_NEAR(GetScreenXOfTextEnd(), rightEdgeOfField, 1);

    Command('a');
    Type("short");
    EXPECT_NEAR(GetScreenXOfTextEnd(), initialX, 1);
}

TEST_F(Texts, HitTestBesideWrappedLineReturnsStartOfItsLastCharacter) {
    text.SetText("孵化一顆新的蛋孵化一顆新的蛋");
    ASSERT_GT(text.Layout().lines.size(), 1u);
    // At this offset, the caret would be in the next line.
    const std::size_t endOfFirstLine = text.Layout().lines[0].textEndOffset;
    constexpr std::size_t characterLength = 3;  // in UTF-8

    const Vector2 besideFirstLine(1000, text.GetCaretRect(0).Center().y);
    EXPECT_EQ(text.FindByteOffset(besideFirstLine), endOfFirstLine - characterLength);
}

/// A fixture with three lines that only fit into their rectangle because they shrink.
struct ShrunkLines : TemplateFiles {
    ShrunkLines() { text.SetText("one\ntwo\nthree"); }

    static constexpr std::size_t firstLineStart = 0, secondLineStart = 4;
    Text& text = *Load(R"({"size": [200, 60], "Text": {"shrink": true}})").Get<Text>();
};

TEST_F(ShrunkLines, CaretIsAsHighAsLine) {
    EXPECT_NEAR(text.GetCaretRect(firstLineStart).min.y, text.GetCaretRect(secondLineStart).max.y,
                1);
}

TEST_F(ShrunkLines, HitTestFindsLine) {
    EXPECT_EQ(text.FindByteOffset(text.GetCaretRect(firstLineStart).Center()), firstLineStart);
    EXPECT_EQ(text.FindByteOffset(text.GetCaretRect(secondLineStart).Center()), secondLineStart);
}

/// A fixture with a text that shrinks to fit into its rectangle. Its content is much too long.
struct ShrunkText : TemplateFiles {
    ShrunkText() { text.SetText(std::string(length, 'W')); }

    static constexpr std::size_t length = 30;
    Text& text = *Load(R"({"size": [200, 40], "Text": {"shrink": true}})").Get<Text>();
};

TEST_F(ShrunkText, TruncatesLongWordInsteadOfWrappingIt) {
    EXPECT_EQ(text.Layout().lines.size(), 1u);
    EXPECT_LT(text.Layout().glyphs.size(), length);
    EXPECT_LE(text.Layout().size.x, 200);
}

TEST_F(ShrunkText, ShowsMoreOfTruncatedWordThanAtFullSize) {
    const std::size_t shrunkCount = text.Layout().glyphs.size();
    Text& fullSizeText = *Load(R"({"size": [200, 40], "Text": {}})").Get<Text>();
    fullSizeText.SetText(std::string(length, 'W'));
    EXPECT_GT(shrunkCount, fullSizeText.Layout().lines[0].glyphEnd);
}

/// A fixture with a text for a player's name. At its full size, it has room for one line.
struct NameText : TemplateFiles {
    const TextLayout& LayOutName(std::string_view name) {
        text.SetText(name);
        return text.Layout();
    }

    static constexpr float fullSize = 30;
    /// A text that contains a name may shrink by a third, but no further.
    static constexpr float minSize = 20;
    Node& node =
        Load(R"({"size": [200, 60], "Text": {"size": 30, "shrink": true, "hasName": true}})");
    Text& text = *node.Get<Text>();
};

TEST_F(NameText, ShrinksBeforeItWraps) {
    const TextLayout& layout = LayOutName("Willow and Wren");
    EXPECT_EQ(layout.lines.size(), 1u);
    EXPECT_EQ(layout.glyphs.size(), text.GetText().size()) << "the name must not be truncated";
    EXPECT_LT(layout.fontSize, fullSize);
    EXPECT_GE(layout.fontSize, minSize);
}

TEST_F(NameText, WrapsBetweenWordsBeforeItBecomesTooSmall) {
    const TextLayout& layout = LayOutName("Willow of the Northern Sea");
    EXPECT_EQ(layout.lines.size(), 2u);
    EXPECT_EQ(layout.glyphs.size(), text.GetText().size()) << "the name must not be truncated";
    EXPECT_FALSE(layout.HasBrokenWords());
    EXPECT_GE(layout.fontSize, minSize);
}

TEST_F(NameText, WrapsWithinLongWordInsteadOfTruncatingIt) {
    const TextLayout& layout = LayOutName(std::string(20, 'W'));
    EXPECT_EQ(layout.lines.size(), 2u);
    EXPECT_EQ(layout.glyphs.size(), 20u);
    EXPECT_GE(layout.fontSize, minSize);
}

}  // namespace
}  // namespace ruvo::host
