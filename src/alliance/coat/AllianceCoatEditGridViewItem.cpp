#include "alliance/coat/AllianceCoatEditGridViewItem.h"

#include "alliance/coat/AllianceCoatObject.h"
#include "base/Text.h"
#include "definitions/Icons.h"
#include "host/ui/Canvas.h"

namespace ruvo {

void AllianceCoatEditGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    for (int i = 0; i < pageItemCount; ++i) {
        const std::string path = Format("Content/Button ({0})", i);
        items[i] = {GetComp<host::RectTransform>(path), GetComp<host::Image>(path + "/BG"),
                    GetComp<host::Image>(path + "/Icon")};
    }
}

void AllianceCoatEditGridViewItem::SetData(std::span<const std::string> names,
                                           std::optional<int> selected, host::Color tint,
                                           const CoatOfArms* coat) {
    visibleItemCount = static_cast<int>(names.size());
    for (int i = 0; i < pageItemCount; ++i) {
        items[i].rect->GetNode().SetActive(i < visibleItemCount);
        if (i >= visibleItemCount) continue;
        items[i].icon->SetSprite(Def::GetCoatImage(names[i]));
        items[i].icon->SetColor(tint);
        items[i].background->GetNode().SetActive(coat);
        if (coat) AllianceCoatObject::ShowLayer(*items[i].background, Def::CoatType::BG, *coat);
    }
    for (host::RectTransform* const mark : {&*rectSelectObj, &*rectSelectLabel}) {
        mark->GetNode().SetActive(selected.has_value());
        if (selected) mark->SetAnchoredPosition(items[*selected].rect->AnchoredPosition());
    }
}

std::optional<int> AllianceCoatEditGridViewItem::FindOptionAt(Vector2 point) const {
    for (int i = 0; i < visibleItemCount; ++i) {
        const Vector2 topLeft = items[i].rect->AnchoredPosition(), size = items[i].rect->Size();
        const Vector2 localPoint(point.x - topLeft.x, point.y + topLeft.y);
        if (localPoint.x >= 0 && localPoint.y >= 0 && localPoint.x <= size.x &&
            localPoint.y <= size.y)
            return i;
    }
    return std::nullopt;
}

}  // namespace ruvo
