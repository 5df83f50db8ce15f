#include "app/Components.h"
#include "tests/host_ui/Fixture.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/ModelPopups.h"

namespace ruvo {
namespace {

struct DialogOwner : host::Component {};

/// A fixture for questions that are asked without access to the UI.
struct ModelPopups : host::UiTest {
    ModelPopups() {
        RegisterComponents();
        ConnectModelsToPopups();
    }
    /// Asks on behalf of an object.
    void AskFor(host::Component& owner) {
        ShowConfirmation(owner, "common/warning", "Leave?", [this] { ++confirmationCount; });
    }
    static void Answer(const std::string& button) {
        host::Finger().Tap("TroviHUD/Bg/Buttons/" + button);
    }

    static constexpr auto yes = "BtnYes", no = "BtnNo";
    int confirmationCount = 0;
};

TEST_F(ModelPopups, CallbackRunsOnlyIfQuestionIsConfirmed) {
    const PopupRequest question{.kind = PopupRequest::Kind::Question,
                                .title = "Leave?",
                                .onYes = [&] { ++confirmationCount; }};
    Service<PopupPresenter>().show(question);
    Answer(no);
    EXPECT_EQ(confirmationCount, 0);
    Service<PopupPresenter>().show(question);
    Answer(yes);
    EXPECT_EQ(confirmationCount, 1);
}

TEST_F(ModelPopups, AnswerIsIgnoredIfOwnerHasBeenDestroyed) {
    auto& owner = *host::CreateNode<DialogOwner>("owner").Get<DialogOwner>();
    AskFor(owner);
    Answer(yes);
    EXPECT_EQ(confirmationCount, 1);
    AskFor(owner);
    owner.DestroyImmediate();
    Answer(yes);
    EXPECT_EQ(confirmationCount, 1);
}

}  // namespace
}  // namespace ruvo
