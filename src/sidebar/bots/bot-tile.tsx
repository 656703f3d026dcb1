import { useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useRowMenu } from "@/ui/use-row-menu";
import { UnreadDot } from "../rows/row-tools";
import { useSidebar } from "../sidebar-context";
import { BotMenu } from "./bot-menu";
import { BotPreviewTooltip } from "./bot-preview-tooltip";
import { type BotRowData, rowLabel } from "./bot-row-data";
import { RowFace } from "./row-face";

export interface BotTileProps {
  readonly row: BotRowData;
  readonly onChoose: () => void;
}

/** A bot's row in the icons density: only the avatar, with a tooltip on hover. */
export function BotTile({ row, onChoose }: BotTileProps) {
  const { bot, isSelected, isUnread, isDeleting, presence, status } = row;
  const { id = "", name } = bot;
  const { open } = useSidebar();
  const tile = useRef<HTMLButtonElement>(null);
  const [isHovered, setHovered] = useState(false);
  const menu = useRowMenu();
  return (
    <>
      <button
        ref={tile}
        type="button"
        data-sidebar-bot-row={id}
        aria-current={isSelected || undefined}
        aria-label={rowLabel(row)}
        className={classNames(
          "relative grid h-14.5 w-15 place-items-center rounded-lg transition-colors",
          isSelected ? "bg-raised [--under:var(--color-raised)]" : "[--under:var(--color-panel)] hover:bg-raised/60",
        )}
        onClick={onChoose}
        onPointerEnter={({ pointerType }) => setHovered(pointerType === "mouse")}
        onPointerLeave={() => setHovered(false)}
        onPointerDown={() => setHovered(false)}
        {...menu.row}
      >
        <RowFace row={row} size={44} />
        <span className="absolute top-1.5 right-1.5 flex">
          {isDeleting ? <Spinner className="size-3.5" /> : isUnread && <UnreadDot label={translate("task.unread")} />}
        </span>
      </button>
      {menu.open && <BotMenu {...menu.open} botId={id} onNewFolder={() => open({ kind: "folder", botId: id })} />}
      {isHovered && !menu.open && (
        <BotPreviewTooltip
          anchor={tile}
          name={name}
          presence={presence}
          line={status}
          onClose={() => setHovered(false)}
        />
      )}
    </>
  );
}
