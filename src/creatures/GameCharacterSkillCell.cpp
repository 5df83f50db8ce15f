#include "creatures/GameCharacterSkillCell.h"

#include <algorithm>
#include <stdexcept>

#include "base/Services.h"
#include "definitions/Icons.h"
#include "definitions/StaticDataContainer.h"
#include "ui/resources/GetAssetsUtils.h"

namespace ruvo {

void GameCharacterSkillCell::OnCreated() {
    GridViewItem::OnCreated();
    host::Node& balls = command->GetNode();
    for (host::Image* const image : balls.GetAllInChildren<host::Image>()) {
        if (&image->GetNode() != &balls) imgCommand.emplace_back(image);
    }
}

void GameCharacterSkillCell::OnSizeChanged() {
    UpdateNameScrolling();
    ScaleCommandToFit();
}

void GameCharacterSkillCell::SetData(const RuvoSkillData* skill) {
    skillId = skill ? skill->id : 0;
    imgNature->GetNode().SetActive(skill);
    txtName->GetNode().SetActive(skill);
    imgSkType->SetSprite(Def::GetSkillIcon(skill));
    UpdateCommand(skill ? skill->commandId : 0);
    skillIcons->SetData(skill);
    if (!skill) {
        moveLoopObj->Stop();
        rectMoveLoop->GetNode().SetActive(false);
        return;
    }
    const std::string text = skill->GetSkillLang();
    txtName->SetText(text);
    for (const auto& name : txtLoopName) name->SetText(text);
    ShowNatureBadge(skill->nature);
    UpdateNameScrolling();
}

void GameCharacterSkillCell::ShowNatureBadge(Def::Nature nature) {
    constexpr std::array<std::string_view, 4> skillNature = {
        "board_skill_fire", "board_skill_wood", "board_skill_land", "board_skill_water"};
    if (skillTransform) skillTransform->SetActive(false);
    skillTransform = nullptr;
    // Hides the image, because the badge replaces it.
    imgNature->SetEnabled(false);
    const auto natureIndex = static_cast<std::size_t>(nature) - 1;
    if (natureIndex >= pool.size()) return;
    if (!pool[natureIndex]) {
        const host::Node* const original =
            GetAssetsUtils::GetTemplate("prefab/" + std::string(skillNature[natureIndex]));
        if (!original) return;
        host::Node& badge = Clone(*original, &imgNature->GetNode());
        auto& rect = *host::RectTransform::Of(&badge);
        rect.SetAnchors(Vector2(0.5f), Vector2(0.5f));
        rect.SetPivot(Vector2(0.5f));
        rect.SetAnchoredPosition(Vector2(0));
        pool[natureIndex] = &badge;
    }
    skillTransform = pool[natureIndex];
    skillTransform->SetActive(true);
}

void GameCharacterSkillCell::UpdateNameScrolling() {
    if (skillId == 0) return;
    constexpr float tolerance = 1;
    const bool isLong =
        txtName->PreferredHeight() > txtName->GetRectTransform().Height() + tolerance;
    txtName->GetNode().SetActive(!isLong);
    rectMoveLoop->GetNode().SetActive(isLong);
    moveLoopObj->Stop();
    if (!isLong) return;
    const float width = txtName->PreferredWidth();
    for (const auto& name : txtLoopName) {
        name->GetRectTransform().SetSize({width, rectMoveLoop->Height()});
    }
    moveLoopObj->Play();
}

void GameCharacterSkillCell::UpdateCommand(int32_t commandID) {
    const auto& balls = Service<StaticDataContainer>().GetCommandData()[commandID].command;
    for (std::size_t i = 0; i < imgCommand.size(); ++i) {
        imgCommand[i]->GetNode().SetActive(i < balls.size());
        if (i < balls.size()) imgCommand[i]->SetSprite(GetCommandIcon(balls[i]));
    }
    ScaleCommandToFit();
}

void GameCharacterSkillCell::ScaleCommandToFit() {
    host::Node& balls = command->GetNode();
    const float width = host::RectTransform::Of(&balls)->Width();
    const float preferredWidth = command->PreferredSize().x;
    balls.transform.SetScale(Vector3(preferredWidth > width ? width / preferredWidth : 1));
}

host::SpritePtr GameCharacterSkillCell::GetCommandIcon(int32_t id) {
    return Def::GetQuellarIcon(static_cast<Def::Command>(id), false);
}

void GameCharacterSkillContent::UpdateView(std::span<const int32_t> skills) {
    if (cells.empty()) {
        for (auto* const cell : GetNode().GetAllInChildren<GameCharacterSkillCell>()) {
            if (cell->GetNode().IsActive()) cells.emplace_back(cell);
        }
    }
    std::vector<int32_t> ids(skills.begin(), skills.end());
    std::ranges::sort(ids);
    while (cells.size() < ids.size()) CreateSkillCell();
    for (std::size_t i = 0; i < cells.size(); ++i) {
        cells[i]->GetNode().SetActive(i < ids.size());
        if (i < ids.size()) {
            cells[i]->SetData(Service<StaticDataContainer>().SkillData().Find(ids[i]));
        }
    }
    GetNode().Get<host::VerticalGroup>()->SetSpacing(space);
}

void GameCharacterSkillContent::CreateSkillCell() {
    const auto* const original =
        GetAssetsUtils::GetAsset<GameCharacterSkillCell>("Prefab/Cell/SkillCell");
    if (!original) throw std::logic_error("The skill cell template is missing");
    GameCharacterSkillCell& cell = Clone(*original, &GetNode());
    cell.rectTransform().SetPivot({1, 1});
    cell.GetNode().transform.SetScale(cellScale);
    const float height = cell.rectTransform().Height();
    // Uses a negative spacing to close the gaps between scaled-down cells.
    space = height * cellScale.y - height;
    cells.emplace_back(&cell);
}

}  // namespace ruvo
