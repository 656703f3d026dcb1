import { Plus } from "lucide-react";
import { type KeyboardEvent, type UIEvent, useEffect, useMemo, useRef, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { focusItemForArrowKey } from "@/lib/overlays/menu-keys";
import { foldText } from "@/lib/text/fold-text";
import { type AttentionEntry, allThreadEntries } from "@/lib/threads/thread-entries";
import { threadTitle } from "@/lib/threads/thread-title";
import { AttentionRows } from "@/sidebar";
import { useAppStore } from "@/store";
import { MenuItem, ModalShell, SearchField } from "@/ui";
import { FloatingPanel } from "@/ui/floating-panel";
import { FolderEmoji } from "@/ui/folder-emoji";
import type { PopoverProps } from "@/ui/popover";
import { useResultsFromTop } from "@/ui/use-results-from-top";
import type { ThreadSwitcherProps } from "./switcher-props";
import { SwitcherRow } from "./switcher-row";
import { firstThreads, type SwitcherThread, threadsByFolder } from "./thread-search";

/** Long enough for the second click of a double click, which starts a rename instead. */
const SWITCH_CLOSE_DELAY_MS = 500;

/** Rows are rendered in pages as the list scrolls, so that opening it takes no longer with many threads. */
const PAGE_ROWS = 20;

const ARROW_KEY_ITEMS = 'input[type="search"], [data-attention] button, [data-thread-title], [data-new-thread]';
const GROUP = "not-first:mt-1 not-first:border-t";
const CAPTION = "flex items-center gap-1.5 px-2 pt-2 pb-1 font-medium text-ink-secondary text-xs";

interface SwitcherPopoverProps extends ThreadSwitcherProps {
  readonly popover: Pick<PopoverProps, "id" | "anchor" | "onClose">;
}

export function SwitcherPopover({ popover, ...switcher }: SwitcherPopoverProps) {
  const { threadId, tasks, busy, bot, onNew, onSwitch, onRename, onDelete, onMove, onAttentionJump } = switcher;
  const { onClose } = popover;
  const [query, setQuery] = useState("");
  const [rowLimit, setRowLimit] = useState(PAGE_ROWS);
  const [deletedId, setDeletedId] = useState<string>();
  const searchField = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLFieldSetElement>(null);
  useResultsFromTop(list, query);
  const delayedClose = useDelayedClose(onClose);
  const attention = useAttentionMatches(bot?.id, query);
  const folders = bot?.projects ?? [];
  const groups = threadsByFolder(tasks, folders, query);
  const rowCount = groups.reduce((sum, { threads }) => sum + threads.length, 0);
  const matchCount = attention.length + rowCount;
  const openFolderId = tasks.find((task) => task.threadId === threadId)?.projectId;
  const currentFolder = folders.find(({ id }) => id === openFolderId);
  const canDelete = (thread: SwitcherThread) => !thread.busy && !(busy && thread.threadId === threadId);
  const deleted = tasks.find((task) => task.threadId === deletedId);

  function changeQuery(text: string) {
    setQuery(text);
    setRowLimit(PAGE_ROWS);
  }
  function jumpToThread(entry: AttentionEntry) {
    onAttentionJump?.(entry);
    onClose();
  }
  function openFirstMatch() {
    if (attention[0]) return jumpToThread(attention[0]);
    const first = groups[0]?.threads[0];
    if (!first) return;
    onSwitch(first.threadId);
    onClose();
  }
  function confirmDeletion() {
    setDeletedId(undefined);
    // The thread may have started working while the dialog was open.
    if (deleted && canDelete(deleted)) onDelete(deleted.threadId);
  }
  function handleSearchKey(event: KeyboardEvent) {
    if (isImeComposing(event.nativeEvent)) return;
    if (event.key === "Enter") openFirstMatch();
    else if (event.key === "Escape" && query) changeQuery("");
    else return;
    event.preventDefault();
  }
  function renderMoreNearEnd({ currentTarget: list }: UIEvent) {
    const isNearEnd = list.scrollHeight - list.scrollTop < 2 * list.clientHeight;
    if (isNearEnd && rowLimit < rowCount) setRowLimit(rowLimit + PAGE_ROWS);
  }

  return (
    <FloatingPanel
      id={popover.id}
      anchor={popover.anchor}
      role="dialog"
      aria-label={translate("task.switch")}
      beside={{ side: "bottom", align: "end", gap: 4 }}
      width={360}
      focus={() => searchField.current}
      className="flex flex-col"
      onKeyDown={(event) => focusItemForArrowKey(event, ARROW_KEY_ITEMS)}
      onClose={onClose}
    >
      <SearchField
        ref={searchField}
        label={translate("task.search")}
        placeholder={translate("task.search")}
        value={query}
        className="m-2 mb-0 flex-none"
        onChange={({ target }) => changeQuery(target.value)}
        onKeyDown={handleSearchKey}
      />
      <fieldset
        ref={list}
        aria-label={query.trim() ? translate("task.matching", { count: matchCount }) : translate("task.list")}
        className="max-h-[min(26rem,100dvh-11rem)] min-w-0 overflow-y-auto overscroll-contain p-1"
        onScroll={renderMoreNearEnd}
      >
        {attention.length > 0 && (
          <div data-attention>
            <p className={CAPTION}>{translate("attention.title")}</p>
            <AttentionRows entries={attention} iconClassName="size-4" onJump={jumpToThread} />
          </div>
        )}
        {matchCount === 0 && (
          <p className="wrap-break-word p-2 text-ink-secondary">
            {query.trim() ? translate("task.noMatch", { query: query.trim() }) : translate("task.empty")}
          </p>
        )}
        {firstThreads(groups, rowLimit).map(({ folder, name, threads }) => (
          <div key={folder?.id ?? ""} className={GROUP}>
            {folders.length > 0 && (
              <p className={CAPTION}>
                {folder && <FolderEmoji emoji={folder.emoji} />}
                <span className="truncate">{name}</span>
              </p>
            )}
            {threads.map((thread) => (
              <SwitcherRow
                key={thread.threadId}
                thread={thread}
                isOpen={thread.threadId === threadId}
                canDelete={canDelete(thread)}
                folders={onMove ? folders : []}
                folderId={folder?.id}
                onSwitch={() => {
                  onSwitch(thread.threadId);
                  delayedClose.start();
                }}
                onKeepOpen={delayedClose.cancel}
                onRename={(title) => onRename(thread.threadId, title)}
                onMove={(folderId) => {
                  // The row remounts under its new folder, and would take the focus with it.
                  searchField.current?.focus();
                  onMove?.(thread.threadId, folderId);
                }}
                onDelete={() => {
                  searchField.current?.focus(); // the dialog returns the focus to it, because the row unmounts
                  setDeletedId(thread.threadId);
                }}
              />
            ))}
          </div>
        ))}
      </fieldset>
      <div className="flex-none border-t p-1">
        <MenuItem
          compact
          role="button"
          data-new-thread
          icon={<Plus />}
          title={translate("task.newShort")}
          hint={currentFolder && translate("task.newIn", { name: currentFolder.name })}
          disabled={busy}
          onClick={() => {
            onNew(currentFolder?.id);
            onClose();
          }}
        />
      </div>
      <ModalShell
        open={deleted !== undefined}
        title={translate("task.deleteConfirm")}
        body={deleted && translate("task.deleteBody", { title: threadTitle(deleted) })}
        confirmLabel={translate("task.deleteAria")}
        onCancel={() => setDeletedId(undefined)}
        onConfirm={confirmDeletion}
      />
    </FloatingPanel>
  );
}

function useDelayedClose(close: () => void) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  return {
    cancel: () => clearTimeout(timer.current),
    start() {
      clearTimeout(timer.current);
      timer.current = setTimeout(close, SWITCH_CLOSE_DELAY_MS);
    },
  };
}

/** The other bots' threads that need attention and match the query. A group's switcher (no `botId`) has none. */
function useAttentionMatches(botId: string | undefined, query: string): readonly AttentionEntry[] {
  const bots = useAppStore((state) => state.bots);
  const groups = useAppStore((state) => state.groups);
  const pendingQueued = useAppStore((state) => state.pendingQueued);
  const entries = useMemo(
    () => (botId ? allThreadEntries({ bots, groups, pendingQueued }, botId) : []),
    [bots, groups, pendingQueued, botId],
  );
  const wanted = foldText(query.trim());
  return entries.filter(({ task, botName }) =>
    [threadTitle(task), botName].some((text) => foldText(text).includes(wanted)),
  );
}
