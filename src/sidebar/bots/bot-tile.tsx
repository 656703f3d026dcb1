import { useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { UnreadDot } from "../rows/row-tools";
import { useRowMenu } from "../rows/use-row-menu";
import { useSidebar } from "../sidebar-context";
import { BotMenu } from "./bot-menu";
import { BotPreview } from "./bot-preview";
import { type BotRowFacts, rowLabel } from "./bot-row-facts";
import { RowFace } from "./row-face";

export interface BotTileProps {
  readonly facts: BotRowFacts;
  readonly onChoose: () => void;
}

/** A bot as its avatar alone. A resting pointer tells more. */
export function BotTile({ facts, onChoose }: BotTileProps) {
  const { bot, isSelected, isUnread, isDeleting, presence, status } = facts;
  const { id = "", name } = bot;
  const { open } = useSidebar();
  const tile = useRef<HTMLButtonElement>(null);
  const [isPointedAt, setPointedAt] = useState(false);
  const menu = useRowMenu();
  return (
    <>
      <button
        ref={tile}
        type="button"
        data-sidebar-bot-row={id}
        aria-current={isSelected || undefined}
        aria-label={rowLabel(facts)}
        className={classNames(
          "relative grid h-14.5 w-15 place-items-center rounded-lg transition-colors",
          isSelected ? "bg-raised [--under:var(--color-raised)]" : "[--under:var(--color-panel)] hover:bg-raised/60",
        )}
        onClick={onChoose}
        onPointerEnter={({ pointerType }) => setPointedAt(pointerType === "mouse")}
        onPointerLeave={() => setPointedAt(false)}
        onPointerDown={() => setPointedAt(false)}
        {...menu.row}
      >
        <RowFace facts={facts} size={44} />
        <span className="absolute top-1.5 right-1.5 flex">
          {isDeleting ? <Spinner className="size-3.5" /> : isUnread && <UnreadDot label={translate("task.unread")} />}
        </span>
      </button>
      {menu.open && <BotMenu {...menu.open} botId={id} onNewFolder={() => open({ kind: "folder", botId: id })} />}
      {isPointedAt && !menu.open && (
        <BotPreview anchor={tile} name={name} presence={presence} line={status} onClose={() => setPointedAt(false)} />
      )}
    </>
  );
}
