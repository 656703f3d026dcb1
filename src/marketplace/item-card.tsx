import { Plus } from "lucide-react";
import { translate, translateCount } from "@/lib/language/translate";
import { Button, CardItem } from "@/ui";
import { ItemTypePill } from "./item-type-pill";
import { itemRequirements, itemTitle, type MarketplaceItem } from "./marketplace-item";

const SHOWN_REQUIREMENTS = 2;

export interface ItemCardProps {
  readonly item: MarketplaceItem;
  readonly isAdding: boolean;
  readonly onAdd: () => void;
  readonly onShowDetails: () => void;
}

export function ItemCard({ item, isAdding, onAdd, onShowDetails }: ItemCardProps) {
  const title = itemTitle(item);
  const addLabel = translate(isAdding ? "marketplace.adding" : "marketplace.addToBot");
  return (
    <CardItem className="group transition-colors has-[>button:hover]:bg-raised">
      <button
        type="button"
        className="flex flex-1 flex-col rounded-t-lg px-4 pt-3.5 pb-2.5 text-start"
        onClick={onShowDetails}
      >
        <span className="flex w-full items-center gap-2">
          <span className="min-w-0 flex-1 truncate font-medium text-lg">{title}</span>
          <ItemTypePill type={item.type} />
        </span>
        <span className="mt-1 line-clamp-3 flex-1 text-ink-secondary">
          {item.description || translate("marketplace.noDescription")}
        </span>
        <span className="mt-2.5 flex flex-wrap gap-x-2 text-ink-secondary text-sm">
          <span>{item.marketplaceLabel}</span>
          {item.fileCount > 0 && <span>{translateCount("marketplace.files", item.fileCount)}</span>}
          <Requirements names={itemRequirements(item)} />
        </span>
      </button>
      {/* A raised button would not show on the raised card. */}
      <div className="flex items-center gap-1 px-4 pb-3.5 group-has-[>button:hover]:[--color-raised:var(--color-raised-hover)]">
        <Button icon={<Plus />} busy={isAdding} aria-label={`${addLabel}: ${title}`} onClick={onAdd}>
          {addLabel}
        </Button>
        <Button
          variant="plain"
          aria-label={translate("marketplace.detailsNamed", { name: title })}
          onClick={onShowDetails}
        >
          {translate("marketplace.details")}
        </Button>
      </div>
    </CardItem>
  );
}

function Requirements({ names }: { readonly names: readonly string[] }) {
  if (names.length === 0) return null;
  const others = names.length - SHOWN_REQUIREMENTS;
  return (
    <span title={names.join(", ")}>
      {translate("marketplace.needs", { names: names.slice(0, SHOWN_REQUIREMENTS).join(", ") })}
      {others > 0 && ` +${others}`}
    </span>
  );
}
