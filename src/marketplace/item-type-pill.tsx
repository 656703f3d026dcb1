import { Bot, Puzzle } from "lucide-react";
import { marketplaceTypeLabel, PROJECT_TYPE } from "./marketplace-item";

export function ItemTypePill({ type }: { readonly type: string }) {
  return (
    <span className="inline-flex flex-none items-center gap-1 rounded-full bg-raised px-2 py-0.5 align-middle font-medium text-ink-secondary text-xs">
      {type === PROJECT_TYPE ? <Bot className="size-3" /> : <Puzzle className="size-3" />}
      {marketplaceTypeLabel(type)}
    </span>
  );
}
