import { Bot, Puzzle } from "lucide-react";
import { classNames } from "@/ui/class-names";
import { marketplaceTypeLabel, PROJECT_TYPE } from "./marketplace-item";

/** The type of a marketplace item. Projects, which make a bot of their own, stand out. */
export function ItemTypePill({ type }: { readonly type: string }) {
  const isProject = type === PROJECT_TYPE;
  return (
    <span
      className={classNames(
        "inline-flex flex-none items-center gap-1 rounded-full px-2 py-0.5 align-middle font-medium text-xs",
        isProject ? "bg-accent-tint text-accent-text" : "bg-raised text-ink-secondary",
      )}
    >
      {isProject ? <Bot className="size-3" /> : <Puzzle className="size-3" />}
      {marketplaceTypeLabel(type)}
    </span>
  );
}
