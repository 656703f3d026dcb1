import { Crown, Ellipsis, FolderPlus, Pencil, Pin } from "lucide-react";
import { type KeyboardEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { translate } from "@/lib/language/translate";
import { shortTimeLabel } from "@/lib/time/recency";
import { useDispatch } from "@/store";
import { IconButton, NameEditor, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { isPressKey } from "@/ui/is-press-key";
import { useRowMenu } from "@/ui/use-row-menu";
import { FoldButton } from "../rows/fold-button";
import { RowMarks, RowTools, UnreadDot } from "../rows/row-tools";
import { useSidebar } from "../sidebar-context";
import { BotMenu } from "./bot-menu";
import type { BotRowData } from "./bot-row-data";
import { RowFace } from "./row-face";

export interface BotLineProps {
  readonly row: BotRowData;
  readonly isCompact: boolean;
  /** Whether the row can expand to show the bot's threads. */
  readonly hasThreads: boolean;
  readonly isOpen: boolean;
  readonly onToggle: () => void;
  /** Expands the thread list, for example when a folder is added. */
  readonly onUnfold: () => void;
  readonly onChoose: () => void;
}

/** A bot's row in the comfortable and compact densities: avatar, name and status line. */
export function BotLine({ row, isCompact, hasThreads, isOpen, onToggle, onUnfold, onChoose }: BotLineProps) {
  const { bot, isSelected, isUnread, isDeleting } = row;
  const { id = "", name } = bot;
  const dispatch = useDispatch();
  const { open } = useSidebar();
  const [isEditing, setEditing] = useState(false);
  const menu = useRowMenu();
  const rowElement = useRef<HTMLDivElement>(null);

  function finishRenaming(newName: string | undefined, hadFocus: boolean) {
    if (newName !== undefined) dispatch({ type: "updateBot", botId: id, patch: { name: newName } });
    if (!hadFocus) return setEditing(false);
    flushSync(() => setEditing(false)); // the row is not focusable while its name is being edited
    rowElement.current?.focus();
  }
  function addFolder() {
    onUnfold();
    open({ kind: "folder", botId: id });
  }
  return (
    <div
      className={classNames(
        "group/row relative flex select-none items-center gap-1 rounded-md pr-2 transition-colors",
        isSelected && !isOpen
          ? "bg-raised [--under:var(--color-raised)]"
          : "[--under:var(--color-panel)] hover:bg-raised/60",
        isSelected &&
          "before:absolute before:inset-y-2.25 before:left-0 before:w-0.75 before:rounded-r-xs before:bg-(--bot)",
      )}
      {...menu.row}
    >
      <div
        ref={rowElement}
        data-sidebar-bot-row={id}
        aria-current={isSelected || undefined}
        className={classNames(
          "-outline-offset-2 flex min-w-0 flex-1 items-center gap-2.75 rounded-md pl-2.5",
          isCompact ? "min-h-10.5" : "min-h-12.5 py-1.5",
        )}
        {...(!isEditing && rowButton(onChoose))}
      >
        <span className="min-w-0 flex-1">
          <span className="flex items-center gap-1.25">
            {isEditing ? (
              <NameEditor value={name} className="w-full" onFinish={finishRenaming} />
            ) : (
              // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard uses the row's Rename button
              <span
                dir="auto"
                title={translate("rename.doubleClick")}
                className={classNames("min-w-0 truncate", isUnread ? "font-semibold" : "font-medium")}
                onDoubleClick={() => setEditing(true)}
              >
                {name}
              </span>
            )}
            {row.isPinned && <Pin className="size-3 text-ink-tertiary" />}
            {row.isChief && (
              <span className="flex flex-none items-center gap-1 text-ink-secondary text-xs">
                <Crown className="size-3" />
                {translate("sidebar.bot.chiefOfStaff")}
              </span>
            )}
          </span>
          {!isEditing && <SecondLine row={row} isOpen={isOpen} hasRoom={!hasThreads && !isCompact} />}
        </span>
        {/* Last in the DOM, so that the accessible name of the row starts with the name of the bot. */}
        <span className="order-first flex">
          {" "}
          <RowFace row={row} size={faceSize(isCompact, hasThreads)} />
        </span>
      </div>
      <RowMarks>
        {row.lastMessageAt !== undefined && !isOpen && !isEditing && (
          <span className="text-ink-secondary text-xs">{shortTimeLabel(row.lastMessageAt)}</span>
        )}
        {isUnread && <UnreadDot label={translate("task.unreadMany")} />}
      </RowMarks>
      {!isEditing && !isDeleting && (
        <RowTools className={hasThreads ? "right-7.5" : undefined}>
          <span className="flex not-focus-within:sr-only">
            <IconButton
              icon={<Pencil />}
              label={translate("rename.named", { name })}
              onClick={() => setEditing(true)}
            />
          </span>
          {hasThreads && (
            <IconButton
              icon={<FolderPlus />}
              label={translate("folder.newNamed", { name })}
              hint={translate("folder.new")}
              onClick={addFolder}
            />
          )}
          <IconButton {...menu.button} icon={<Ellipsis />} label={translate("sidebar.bot.actions", { name })} />
        </RowTools>
      )}
      {hasThreads && <FoldButton name={name} isOpen={isOpen} onToggle={onToggle} />}
      {menu.open && <BotMenu {...menu.open} botId={id} onNewFolder={addFolder} />}
    </div>
  );
}

interface SecondLineProps extends Pick<BotLineProps, "row" | "isOpen"> {
  /** Whether the row is tall enough for both the title and the status. */
  readonly hasRoom: boolean;
}

/** Shows the bot's status, or its title when the row is expanded or has no status. A tall row shows both. */
function SecondLine({ row: { title, status, presence, isDeleting }, isOpen, hasRoom }: SecondLineProps) {
  const showsStatus = isDeleting || (!isOpen && status !== "");
  return (
    <>
      {title && (hasRoom || !showsStatus) && (
        <span dir="auto" className="block truncate text-left text-ink-secondary text-sm">
          {title}
        </span>
      )}
      {showsStatus && (
        <span className="flex items-center gap-1.5 text-sm">
          {isDeleting && <Spinner className="size-3" />}
          <span
            dir="auto"
            className={classNames(
              "truncate",
              presence === "waiting" ? "text-warning" : "text-ink-secondary",
              presence === "working" && !isDeleting && "shimmering",
            )}
          >
            {status}
          </span>
        </span>
      )}
    </>
  );
}

function faceSize(isCompact: boolean, hasThreads: boolean): number {
  if (isCompact) return hasThreads ? 26 : 40;
  return hasThreads ? 32 : 56;
}

/**
 * Props that make an element act as a button, for a row that holds an input while renaming and so cannot be a <button>.
 */
function rowButton(press: () => void) {
  return {
    role: "button",
    tabIndex: 0,
    onClick: press,
    onKeyDown(event: KeyboardEvent) {
      if (event.target !== event.currentTarget || !isPressKey(event)) return;
      event.preventDefault();
      press();
    },
  } as const;
}
