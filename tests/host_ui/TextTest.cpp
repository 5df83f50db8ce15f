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
    Text& text = *MakeNode<Text>("text", &canvas, {200, 50}).Get<Text>();
};

TEST_F(Texts, LineBreaksFollowLanguageRules) {
    using Expected = std::vector<std::string>;
    EXPECT_EQ(BreakLines("one two three", 90), (Expected{"one two ", "three"}));
    EXPECT_EQ(BreakLines("one\n\ntwo\n", 90), (Expected{"one\n", "\n", "two\n", ""}));
    EXPECT_EQ(BreakLines("abcdefghijklm", 60).size(), 3u);
    // Each character is 20 units wide. No line may start with the comma or end with the opening
    // bracket.
    EXPECT_EQ(BreakLines("孵化一顆新的蛋，好嗎", 140), (Expected{"孵化一顆新的", "蛋，好嗎"}));
    EXPECT_EQ(BreakLines("タマゴから「ルボ」", 120), (Expected{"タマゴから", "「ルボ」"}));
    // Phrases are kept together, unless that would require another line.
    EXPECT_EQ(BreakLines("掲示板はからっぽ。やさしいひとことを書こう", 280),
              (Expected{"掲示板はからっぽ。", "やさしいひとことを書こう"}));
    EXPECT_EQ(BreakLines("新しい通信環境を確かめる", 170),
              (Expected{"新しい通信環境を", "確かめる"}));
    EXPECT_EQ(BreakLines("新しい通信環境を確かめる", 145),
              (Expected{"新しい通信", "環境を確かめる"}));
}

TEST_F(Texts, LinesNeverBreakInsideWords) {
    struct Case {
        const char* text;
        std::vector<std::string_view> words;
    };
    const Case cases[] = {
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
            for (const std::string_view word : words) {
                EXPECT_NE(joinedLines.find(word), joinedLines.npos)
                    << joinedLines << " at " << width;
            }
        }
    }
}

TEST_F(Texts, MarkupDoesNotAffectLineBreaks) {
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
    struct Case {
        const char* text;
        std::size_t glyphCount;
    };
    const FontPtr font = FindFont();
    // A skin tone, a family, two flags, a keycap, a heart, two ideographs (one of them a variant),
    // and invisible characters.
    for (const auto& [text, glyphCount] : {Case{"👍🏽", 1},
                                           {"👨‍👩‍👧", 1},
                                           {"🇻🇳🇯🇵", 2},
                                           {"1️⃣", 1},
                                           {"❤️", 1},
                                           {"葛󠄀城", 2},
                                           {"a\u200B1\uFE0F", 2}}) {
        const TextLayout layout = LayOutText(text, {.font = font.get()});
        EXPECT_EQ(layout.glyphs.size(), glyphCount) << text;
        for (const auto& positionedGlyph : layout.glyphs) {
            EXPECT_NE(positionedGlyph.glyph.index, 0u) << text << " contains a missing glyph";
        }
    }
    EXPECT_EQ(font->Find('1', false).faceIndex, font->Find('a', false).faceIndex);
}

TEST_F(Texts, KerningMatchesFontData) {
    const auto kerning = [](const char* name, char32_t left, char32_t right) {
        const FontPtr font = FindFont(name);
        return font->Kerning(font->Find(left, false), font->Find(right, false));
    };
    EXPECT_NEAR(kerning("Round", U'T', U'o'), -0.12f, 0.001f);
    EXPECT_NEAR(kerning("Round Triumph", U'A', U'V'), -0.03f, 0.001f);
    // These characters all have the same width, so there is no kerning.
    EXPECT_EQ(kerning("Round", U'ア', U'ノ'), 0);
}

TEST_F(Texts, OverlappingContoursMergeAndHolesRemain) {
    constexpr float size = 200;
    struct Case {
        const char* font;
        char32_t codePoint;
        Vector2 position;
        bool isInked;
    };
    const Case cases[] = {
        // The stem and the bar overlap at this point.
        {"Round Triumph", U'đ', {0.47f, 0.56f}, true},
        // These points are between strokes, inside a bowl, and inside a separate ring.
        {"Round Title", U'營', {0.278f, 0.562f}, false},
        {"Round", U'Ḋ', {0.357f, 0.378f}, false},
        {"Round", U'🏑', {0.887f, 0.007f}, false},
    };
    for (const auto& [name, code, position, isInked] : cases) {
        const FontPtr font = FindFont(name);
        const Atlas::Region& glyphRegion = font->Draw(font->Find(code, false), size, 0);
        const Bitmap& pixels = glyphRegion.texture->GetBitmap();
        const Vector2 point = position * size - glyphRegion.offset;
        const auto x = static_cast<int>(glyphRegion.uv.min.x * pixels.width + point.x);
        const auto y = static_cast<int>((1 - glyphRegion.uv.min.y) * pixels.height - point.y);
        EXPECT_EQ(pixels.Row(y)[x], isInked ? 0xFFFFFFFFu : 0u) << static_cast<uint32_t>(code);
    }
}

TEST_F(Texts, BalancedTextAvoidsSingleWordLastLines) {
    using Expected = std::vector<std::string>;
    EXPECT_EQ(BreakLines("めずらしいほどある", 160), (Expected{"めずらしいほどあ", "る"}));
    EXPECT_EQ(BreakLines("めずらしいほどある", 160, LayOutBalancedText),
              (Expected{"めずらしい", "ほどある"}));
    EXPECT_EQ(BreakLines("めずらしい、ほどがある", 200, LayOutBalancedText),
              (Expected{"めずらしい、", "ほどがある"}));
    EXPECT_EQ(BreakLines("Shield for 2 hours", 130), (Expected{"Shield for 2 ", "hours"}));
    EXPECT_EQ(BreakLines("Shield for 2 hours", 130, LayOutBalancedText),
              (Expected{"Shield for ", "2 hours"}));
    // Each paragraph is balanced separately, and only if that is necessary.
    EXPECT_EQ(BreakLines("めずらしいほどある\nめずらしいほどあるもの", 160, LayOutBalancedText),
              (Expected{"めずらしい", "ほどある\n", "めずらしいほどあ", "るもの"}));
}

TEST_F(Texts, PreferredHeightUpdatesImmediately) {
    text.SetText("one");
    const float singleLineHeight = text.PreferredHeight();
    EXPECT_NEAR(singleLineHeight, text.FontSize() * text.GetFont()->LineHeight(), 0.01);
    text.SetText("one\ntwo\nthree");
    EXPECT_NEAR(text.PreferredHeight(), 3 * singleLineHeight, 0.01);
    text.SetText("a longer text that needs some lines");
    const float wideHeight = text.PreferredHeight();
    text.GetRectTransform().SetSize({100, 50});
    EXPECT_GT(text.PreferredHeight(), wideHeight);
    // The preferred width is just enough for a single line.
    text.GetRectTransform().SetSize({text.PreferredWidth(), 50});
    EXPECT_NEAR(text.PreferredHeight(), singleLineHeight, 0.01);
}

TEST_F(Texts, MarkupAppliesOnlyToRichText) {
    const FontPtr font = FindFont();
    TextStyle style{.font = font.get(), .size = 20};
    const auto* markup = "a<size=40>b</size><color=#ff0000>c</color></b><size=x>";
    EXPECT_EQ(LayOutText(markup, style).glyphs.size(), std::string_view(markup).size());
    style.isRichText = true;
    const auto glyphs = LayOutText(markup, style).glyphs;
    ASSERT_EQ(glyphs.size(), 15u);
    EXPECT_EQ(glyphs[1].size, 40);
    EXPECT_EQ(glyphs[2].size, 20);
    EXPECT_EQ(glyphs[2].color, (Color{1, 0, 0, 1}));
    EXPECT_FALSE(glyphs[3].color);
    style.scale = 0.5f;
    EXPECT_EQ(LayOutText(markup, style).glyphs[1].size, 20) << "marked text is scaled, too";
}

struct InputFields : UiTest {
    InputField& CreateInputField() {
        Node& area = MakeNode("area", &node, {300, 40});
        auto& textComponent = *MakeNode<Text>("text", &area, {300, 40}).Get<Text>();
        textComponent.SetAlignment(Text::Alignment::Left);
        textComponent.SetRaycastTarget(false);
        Node& fieldNode = MakeNode<Image>("field", &node, {300, 40});
        fieldNode.Get<Image>()->SetRaycastTarget(true);
        auto& field = static_cast<InputField&>(fieldNode.AddPendingComponent(TypeOf<InputField>()));
        field.SetTextComponent(&textComponent);
        fieldNode.FinishCreation();
        return field;
    }
    void Type(std::string_view text) {
        Service<Input>().Type(text);
        app.AdvanceFrame();
    }
    void Type(Key key, bool shift = false, bool control = false) {
        Service<Input>().Type(
            KeyboardEvent{.text = {}, .key = key, .isShiftHeld = shift, .isControlHeld = control});
        app.AdvanceFrame();
    }
    void Command(char key) {
        Service<Input>().Type(KeyboardEvent{.text = {}, .command = key});
        app.AdvanceFrame();
    }

    Node& node = MakeNode("node", &canvas, {300, 40});
    InputField* const field = &CreateInputField();
    Finger finger;
};

TEST_F(InputFields, TextIsInsertedAtCaret) {
    std::string ended;
    const auto subscription =
        field->EditEnded.Subscribe([&](const std::string& text) { ended = text; });
    Type("lost");
    EXPECT_EQ(field->GetText(), "");
    finger.Tap(field->GetNode());
    EXPECT_TRUE(field->IsFocused() && Service<Input>().IsTextInputActive());
    Type("Tiếng");
    Type(Key::Left);
    Type(Key::Left);
    Type(Key::Backspace);
    Type("ệ");
    EXPECT_EQ(field->GetText(), "Tiệng");
    Type(Key::Left, true);
    Command('c');
    Type(Key::End);
    Command('v');
    EXPECT_EQ(field->GetText(), "Tiệngệ");
    Command('a');
    Command('x');
    EXPECT_EQ(field->GetText(), "");
    EXPECT_EQ(Service<Clipboard>().Text(), "Tiệngệ");
    field->SetCharacterLimit(4);
    Type("ab🥚🥚\n");
    EXPECT_EQ(field->GetText(), "ab🥚");
    Type(Key::Enter);
    EXPECT_EQ(ended, "ab🥚");
    EXPECT_TRUE(field->IsFocused() && Service<Input>().IsTextInputActive());

    field->SetCharacterLimit(0);
    Type("👨‍👩‍👧❤️");
    Type(Key::Backspace);
    EXPECT_EQ(field->GetText(), "ab🥚👨‍👩‍👧");
    Type(Key::Backspace);
    EXPECT_EQ(field->GetText(), "ab🥚");
}

TEST_F(InputFields, ComposedTextIsKeptWhenCompositionEnds) {
    const auto compose = [&](std::string text) {
        Service<Input>().Type(KeyboardEvent{.text = std::move(text), .isComposing = true});
        app.AdvanceFrame();
    };
    finger.Tap(field->GetNode());
    Type("Minh ");
    compose("ni");
    compose("nihon");
    EXPECT_EQ(field->GetText(), "Minh nihon");
    Type("日本");
    EXPECT_EQ(field->GetText(), "Minh 日本");
    compose("x");
    compose("");
    compose("Nguyê");
    Type(Key::Left);
    compose("a");
    EXPECT_EQ(field->GetText(), "Minh 日本Nguyaê");
    std::string ended;
    const auto subscription =
        field->EditEnded.Subscribe([&](const std::string& text) { ended = text; });
    finger.Tap({1, 1});
    EXPECT_EQ(ended, "Minh 日本Nguyaê");
}

TEST_F(InputFields, InputMethodTextIsInsertedOnce) {
    TextComposition method;
    // Returns the field's text, then clears it.
    const auto takeText = [&] {
        app.AdvanceFrame();
        std::string text = field->GetText();
        field->SetText("");
        return text;
    };
    const auto moveCaretLeft = [&] {
        method.Finish();
        Type(Key::Left);
    };
    field->Focus();
    method.Show("ni");
    method.Show("nihon");
    method.Show("");
    method.InsertText("日本");
    EXPECT_EQ(takeText(), "日本");

    method.Show("nihon");
    moveCaretLeft();
    method.Show("");
    method.InsertText("ni");
    method.InsertText("x");
    method.InsertText("hon");
    EXPECT_EQ(takeText(), "nihoxn")
        << "the abandoned text arrives late, in parts and mixed with new text";

    method.Show("a");
    moveCaretLeft();
    method.OnKeyPress();
    method.InsertText("a");
    EXPECT_EQ(takeText(), "aa") << "the second \"a\" comes from a new key press";

    method.Show("ai");
    moveCaretLeft();
    method.Show("a");
    method.InsertText("a");
    method.InsertText("x");
    EXPECT_EQ(takeText(), "aaxi") << "the new text starts like the abandoned text";

    method.Show("ni");
    EXPECT_TRUE(method.Commit());
    EXPECT_FALSE(method.Finish());
    method.InsertText("ni");
    method.InsertText("hon");
    EXPECT_EQ(takeText(), "nihon") << "the window had lost the focus";
}

TEST_F(InputFields, TabMovesFocusForwardAndBack) {
    const InputField& second = CreateInputField();
    CreateInputField().SetInteractable(false);
    const InputField& last = CreateInputField();
    field->Focus();
    auto& input = Service<Input>();
    // All of this happens within one long frame.
    input.Type("id");
    input.Type(Key::Tab);
    input.Type("word");
    app.AdvanceFrame();
    EXPECT_EQ(field->GetText() + "|" + second.GetText(), "id|word");
    Type(Key::Tab);
    EXPECT_TRUE(last.IsFocused() && input.IsTextInputActive());
    Type(Key::Tab);
    EXPECT_TRUE(field->IsFocused());
    Type(Key::Tab, true);
    EXPECT_TRUE(last.IsFocused());
}

TEST_F(InputFields, PopupTakesFocusAndRestoresItOnClose) {
    auto& events = Service<EventSystem>();
    const auto open = [&]() -> Node& {
        Node& popup = MakeNode("popup", &canvas, {300, 40});
        events.PushFocusLayer(popup);
        app.AdvanceFrame();
        return popup;
    };
    field->Focus();
    Type("Hello");
    Type(Key::Left);
    Service<Input>().Type(KeyboardEvent{.text = "ni", .isComposing = true});
    app.AdvanceFrame();
    Node& firstPopup = open();
    Type("lost");
    EXPECT_TRUE(Service<Input>().IsTextInputActive())
        << "the next key press is text again, not a shortcut";
    Node& second = open();
    InputField& innerField = CreateInputField();
    innerField.GetNode().SetParent(&second);
    innerField.Focus();
    Type("word");
    Type(Key::Left);
    Node& thirdPopup = open();
    firstPopup.Destroy();
    thirdPopup.Destroy();
    app.AdvanceFrame();
    Type("|");
    EXPECT_EQ(innerField.GetText(), "wor|d");
    second.Destroy();
    app.AdvanceFrame();
    Type("!");
    EXPECT_EQ(field->GetText(), "Hellni!o");
    EXPECT_TRUE(Service<Input>().IsTextInputActive());

    Node& last = open();
    // A chat does this after sending a message, so that the player can type the next one.
    field->Focus();
    Type("lost");
    EXPECT_EQ(field->GetText(), "Hellni!o");
    last.Destroy();
    node.SetActive(false);
    app.AdvanceFrame();
    node.SetActive(true);
    app.AdvanceFrame();
    EXPECT_FALSE(field->IsFocused()) << "the field's screen was closed with the popup";
}

TEST_F(InputFields, FocusIsRestoredAfterPopupOpenedByTap) {
    Node& button = MakeNode<Image, Button>("button", &canvas, {50, 50}, {0, 300});
    auto& events = Service<EventSystem>();
    const auto regainsFocusAfterPopup = [&] {
        Node& popup = MakeNode("popup", &canvas, {300, 40});
        events.PushFocusLayer(popup);
        app.RunFor(0.5);
        popup.Destroy();
        app.RunFor(0.1);
        return field->IsFocused();
    };
    finger.Tap(field->GetNode());
    finger.Tap(button);
    EXPECT_FALSE(field->IsFocused() || Service<Input>().IsTextInputActive());
    EXPECT_TRUE(regainsFocusAfterPopup()) << "for example after a message about missing input";
    finger.Tap(button);
    finger.Tap(button);
    EXPECT_FALSE(regainsFocusAfterPopup()) << "the player has tapped something else since";
    finger.Tap(field->GetNode());
    finger.Tap(button);
    node.SetActive(false);
    node.SetActive(true);
    EXPECT_FALSE(regainsFocusAfterPopup()) << "the field's screen has been closed";
}

TEST_F(TemplateFiles, FocusKeepingFieldIgnoresTapsOnBackground) {
    Node& page = Load(R"({
        "CanvasGroup": {},
        "/Field": { "size": [99, 9], "Image": {}, "InputField": { "keepsKeys": true } },
        "/Other": { "size": [99, 9], "y": 99, "Image": {}, "InputField": {} }
    })");
    auto& field = *page.Find("Field")->Get<InputField>();
    // The page is still sliding in.
    auto& group = *page.Get<CanvasGroup>();
    group.SetInteractable(false);
    field.Focus();
    Service<Input>().Type("q");
    app.AdvanceFrame();
    EXPECT_EQ(field.GetText(), "q");
    group.SetInteractable(true);
    Finger().Tap({9, 9});
    EXPECT_TRUE(field.IsFocused());
    Finger().Tap(*page.Find("Other"));
    EXPECT_FALSE(field.IsFocused());
    field.SetInteractable(false);
    field.Focus();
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

TEST_F(TemplateFiles, HeldEnterRepeatsOnlyInMultilineFields) {
    for (const auto& [kind, text, expectedEndCount] :
         {std::tuple{"{}", "", 1}, {R"({"multiLine": true})", "\n\n\n", 0}}) {
        auto& field =
            *Load(R"({"size": [9, 9], "InputField": )" + std::string(kind) + "}").Get<InputField>();
        int ended = 0;
        const auto subscription = field.EditEnded.Subscribe([&](const std::string&) { ++ended; });
        field.Focus();
        for (const bool isHeld : {false, true, true}) {
            Service<Input>().Type(KeyboardEvent{.text = {}, .key = Key::Enter, .isRepeat = isHeld});
        }
        app.AdvanceFrame();
        EXPECT_EQ(field.GetText(), text);
        EXPECT_EQ(ended, expectedEndCount);
    }
}

TEST_F(InputFields, KeyboardShortcutsMoveByWordAndLine) {
    const auto pressKey = [&](std::string_view initialText, Key key, bool control = true) {
        field->SetText(initialText);
        Type(key, false, control);
        Type("|");
        return field->GetText();
    };
    finger.Tap(field->GetNode());
    EXPECT_EQ(pressKey("Hello, little egg ", Key::Left), "Hello, little |egg ");
    EXPECT_EQ(pressKey("Hello, little egg", Key::Backspace), "Hello, little |");
    EXPECT_EQ(pressKey("今日は友達と遊びます", Key::Backspace), "今日は友達と|");
    EXPECT_EQ(pressKey("Chào 👨‍👩‍👧", Key::Backspace), "Chào |");
    EXPECT_EQ(pressKey("one", Key::Home), "|one");
    Type(Key::Right, false, true);
    Type("|");
    EXPECT_EQ(field->GetText(), "|one|");
    EXPECT_EQ(pressKey("one\ntwo", Key::Home), "one\n|two");
    EXPECT_EQ(pressKey("one\n", Key::Home), "one\n|");
    Type(Key::Up);
    Type(Key::End);
    Type("|");
    EXPECT_EQ(field->GetText(), "one|\n|");
}

TEST_F(InputFields, LongTextScrollsToKeepCaretVisible) {
    finger.Tap(field->GetNode());
    const auto caretX = [&] {
        const Text& text = *node.Find("area/text")->Get<Text>();
        const Rect caret = text.GetCaretRect(field->GetText().size());
        return text.GetRectTransform().LocalToScreen(caret.min).x;
    };
    const float right = 352 + 150;
    Type("short");
    const float start = caretX();
    EXPECT_LT(start, right - 100);
    Type(std::string(80, 'w'));
    EXPECT_NEAR(caretX(), right, 1);
    Command('a');
    Type("short");
    EXPECT_NEAR(caretX(), start, 1);
}

TEST_F(InputFields, HitTestBesideLineReturnsCharacterBoundary) {
    auto& text = *node.Find("area/text")->Get<Text>();
    text.SetWordWrap(true);
    text.GetRectTransform().SetSizeDelta({300, 200});
    field->SetText("孵化一顆新的蛋孵化一顆新的蛋");
    const Rect firstCaret = text.GetCaretRect(0);
    const std::size_t offset = text.FindByteOffset({150, firstCaret.Center().y});
    EXPECT_GT(offset, 0u);
    EXPECT_LT(offset, field->GetText().size());
    EXPECT_TRUE(IsValidUtf8(field->GetText().substr(offset)));
}

using Controls = UiTest;

TEST_F(TemplateFiles, CaretHeightMatchesShrunkLine) {
    auto& text = *Load(R"({"size": [200, 60], "Text": {"shrink": true}})").Get<Text>();
    text.SetText("one\ntwo\nthree");
    const Rect firstCaret = text.GetCaretRect(0), second = text.GetCaretRect(4);
    EXPECT_NEAR(firstCaret.min.y, second.max.y, 1);
    EXPECT_EQ(text.FindByteOffset(second.Center() + Vector2(0, second.Height())), 0u);
}

TEST_F(TemplateFiles, LongWordIsTruncatedNotWrapped) {
    auto& text = *Load(R"({"size": [200, 40], "Text": {"shrink": true}})").Get<Text>();
    text.SetText("Willow");
    EXPECT_EQ(text.Layout().glyphs.size(), 6u);
    text.SetText(std::string(30, 'W'));
    const TextLayout& layout = text.Layout();
    EXPECT_EQ(layout.lines.size(), 1u);
    EXPECT_LE(layout.size.x, 200);
    EXPECT_GT(layout.glyphs.size(), 8u);
    EXPECT_LT(layout.glyphs.size(), 30u);
}

TEST_F(TemplateFiles, NameShrinksBeforeItWraps) {
    auto& text =
        *Load(R"({"size": [200, 60], "Text": {"size": 30, "shrink": true, "hasName": true}})")
             .Get<Text>();
    struct Case {
        std::string name;
        std::size_t lines;
        bool isBroken;
    };
    const Case cases[] = {{"Willow and Wren", 1, false},
                          {"Willow of the Northern Sea", 2, false},
                          {std::string(20, 'W'), 2, true}};
    for (const auto& [name, lines, isBroken] : cases) {
        text.SetText(name);
        const TextLayout& layout = text.Layout();
        EXPECT_EQ(layout.glyphs.size(), name.size());
        EXPECT_EQ(layout.lines.size(), lines) << name;
        EXPECT_EQ(layout.HasBrokenWords(), isBroken) << name;
        EXPECT_GE(layout.glyphs.front().size, 20) << name;
    }
}

TEST_F(Controls, ToggleGroupKeepsOneToggleOn) {
    Node& row = CreateNode<RectTransform, ToggleGroup>("row", &canvas);
    auto& group = *row.Get<ToggleGroup>();
    std::string changes;
    std::vector<Toggle*> toggles;
    std::vector<Subscription> subscriptions;
    for (int i = 0; i < 2; ++i) {
        Node& node = MakeNode<Image, Toggle>("toggle", &row, {50, 50}, Vector2(100 * i, 0));
        toggles.push_back(node.Get<Toggle>());
        toggles[i]->SetGroup(&group);
        subscriptions.push_back(toggles[i]->ValueChanged.Subscribe(
            [&, i](bool isOn) { changes += std::to_string(i) + (isOn ? "+" : "-"); }));
    }
    EXPECT_EQ(group.ActiveToggle(), nullptr);
    Finger finger;
    finger.Tap(toggles[0]->GetNode());
    finger.Tap(toggles[1]->GetNode());
    finger.Tap(toggles[1]->GetNode());
    EXPECT_EQ(changes, "0+0-1+");
    EXPECT_EQ(group.ActiveToggle(), toggles[1]);
    group.SetAllowsSwitchOff(true);
    finger.Tap(toggles[1]->GetNode());
    EXPECT_EQ(group.ActiveToggle(), nullptr);
}

TEST_F(Controls, CanvasGroupDisablesItsChildren) {
    Node& node = MakeNode<Image, Button>("button", &canvas, {50, 50});
    int clicks = 0;
    const auto subscription = node.Get<Button>()->Clicked.Subscribe([&] { ++clicks; });
    auto& group = canvas.Add<CanvasGroup>();
    group.SetInteractable(false);
    Finger finger;
    finger.Tap(node);
    group.SetInteractable(true);
    finger.Tap(node);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(Selectable::AllActive().size(), 1u);
}

}  // namespace
}  // namespace ruvo::host
