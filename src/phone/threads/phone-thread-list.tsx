import { ChevronLeft, SquarePen } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import { translate } from "@/lib/language/translate";
import { haptic } from "@/lib/phone/haptic";
import { phoneNav } from "@/lib/phone/phone-nav";
import { pinnedFirst, pinnedThreads, togglePinnedThread } from "@/lib/phone/pinned-threads";
import { threadPreviews } from "@/lib/phone/thread-previews";
import type { Task } from "@/lib/records/task";
import { useStoredValue } from "@/lib/storage/stored-value";
import {
  hasForeignThreads,
  readThreadScope,
  saveThreadScope,
  scopeThreads,
  threadScopeEmptyText,
  unreadScopes,
} from "@/lib/threads/thread-scope";
import { visibleThreads } from "@/lib/threads/visible-threads";
import { BotAvatar } from "@/mascot";
import { useAppStore, useStore } from "@/store";
import { useDerived } from "@/store/use-derived";
import { ThreadScopeControl } from "@/threads";
import { Button, IconButton } from "@/ui";
import { avatarBotOf, botFaceExpression } from "@/ui/bot-face";
import { classNames } from "@/ui/class-names";
import { FolderEmoji } from "@/ui/folder-emoji";
import { ListHeader, QuietLine } from "../lists/list-header";
import { PullToRefresh } from "../lists/pull-to-refresh";
import { PRESSABLE_ROW, RowButton } from "../lists/row-button";
import { SearchBar } from "../lists/search-bar";
import { PhoneThreadRow, type ThreadRowActions } from "./phone-thread-row";
import { phoneThreads, splitThreadsByFolder } from "./phone-threads";
import { type ThreadSheet, ThreadSheets } from "./thread-sheets";
import { useComputersOnline } from "./use-computers-online";

/** The threads of one bot. Use the bot's id as the React key, because the list's state belongs to one bot. */
export function PhoneThreadList({ botId }: { readonly botId: string }) {
  const store = useStore();
  const bot = useDerived(({ bots }) => {
    const shown = bots.find(({ id }) => id === botId);
    return shown && { id: botId, threadId: shown.threadId, tasks: shown.tasks, projects: shown.projects };
  });
  const pinned = useStoredValue(pinnedThreads);
  const previews = useStoredValue(threadPreviews);
  const [typed, setTyped] = useState("");
  const [chosenScope, setScope] = useState(() => readThreadScope(botId));
  const [sheet, setSheet] = useState<ThreadSheet>();
  const tasks = bot?.tasks;
  const threads = useMemo(() => pinnedFirst(phoneThreads(tasks ?? []), pinned), [tasks, pinned]);
  const online = useComputersOnline(threads.flatMap(({ execution }) => execution?.deviceId || []));
  const actions = useMemo<ThreadRowActions>(
    () => ({
      open({ threadId }) {
        const isShown = store.state().bots.some((shown) => shown.id === botId && shown.threadId === threadId);
        store.dispatch(isShown ? { type: "select", id: botId } : { type: "switchTask", botId, threadId });
        phoneNav.openChat();
      },
      openMenu: (task) => setSheet({ kind: "menu", task }),
      togglePin(threadId) {
        haptic();
        togglePinnedThread(threadId);
      },
      askToDelete: (task) => setSheet({ kind: "delete", task }),
    }),
    [store, botId],
  );
  if (!bot) return null;

  const isSearching = typed.trim() !== "";
  const hasScopes = hasForeignThreads(threads);
  const scope = hasScopes ? chosenScope : "all";
  const { inScope, openNow } = scopeThreads(threads, scope, bot.threadId);
  const listed = isSearching
    ? visibleThreads(phoneThreads(bot.tasks, true), bot.threadId, { query: typed, folders: bot.projects })
    : inScope;
  const { loose, inFolders } = splitThreadsByFolder(listed, bot.projects);

  function startThread() {
    haptic();
    store.dispatch({ type: "newTask", botId });
    phoneNav.openChat();
  }
  const renderRows = (rows: readonly Task[]): ReactNode => (
    <ul>
      {rows.map((task) => (
        <PhoneThreadRow
          key={task.threadId}
          task={task}
          preview={previews[task.threadId]}
          isCurrent={task.threadId === bot.threadId}
          isPinned={pinned.includes(task.threadId)}
          isOnline={online[task.execution?.deviceId ?? ""]}
          actions={actions}
        />
      ))}
    </ul>
  );
  return (
    <section aria-label={translate("task.list")} className="flex min-w-0 flex-1 flex-col">
      <ThreadListHeader botId={botId} count={inScope.length} />
      <SearchBar label={translate("task.search")} value={typed} onChange={setTyped}>
        <IconButton icon={<SquarePen />} label={translate("task.newShort")} onClick={startThread} />
      </SearchBar>
      {hasScopes && (
        <div className="px-3">
          <ThreadScopeControl
            scope={scope}
            unread={unreadScopes(threads)}
            onChange={(next) => {
              setScope(next);
              saveThreadScope(botId, next);
            }}
          />
        </div>
      )}
      <PullToRefresh query={typed.trim()} className="pb-[max(env(safe-area-inset-bottom),1rem)]">
        {threads.length === 0 && !isSearching ? (
          <NoThreads botId={botId} onStart={startThread} />
        ) : (
          <>
            {!isSearching && openNow.length > 0 && (
              <section aria-label={translate("threadScope.openNow")}>
                <ListHeader>{translate("threadScope.openNow")}</ListHeader>
                {renderRows(openNow)}
              </section>
            )}
            {!isSearching && inScope.length === 0 && <QuietLine>{threadScopeEmptyText(scope)}</QuietLine>}
            {renderRows(loose)}
            {inFolders.map(({ folder, threads: rows }) => (
              <section key={folder.id} aria-label={folder.name}>
                <ListHeader>
                  <FolderEmoji emoji={folder.emoji} size={14} />
                  {folder.name}
                </ListHeader>
                {renderRows(rows)}
              </section>
            ))}
            {isSearching && listed.length === 0 && <QuietLine>{translate("phone.noMatch")}</QuietLine>}
          </>
        )}
      </PullToRefresh>
      {sheet && (
        <ThreadSheets
          sheet={sheet}
          bot={bot}
          isPinned={pinned.includes(sheet.task.threadId)}
          onShow={setSheet}
          onClose={() => setSheet(undefined)}
        />
      )}
    </section>
  );
}

function ThreadListHeader({ botId, count }: { readonly botId: string; readonly count: number }) {
  const { dispatch } = useStore();
  const face = useDerived(({ bots }) => {
    const bot = bots.find(({ id }) => id === botId);
    return bot && { bot: avatarBotOf(bot), expression: botFaceExpression(bot, bot.busy ? "working" : "ready") };
  });
  if (!face) return null;
  const { name } = face.bot;
  function openProfile() {
    dispatch({ type: "select", id: botId });
    dispatch({ type: "toggleSettings", open: true });
  }
  return (
    <header className="flex min-h-14 flex-none items-center gap-1 px-2">
      <IconButton icon={<ChevronLeft />} label={translate("phone.back")} onClick={phoneNav.openHome} />
      <div className={classNames("flex min-h-12 min-w-0 flex-1 items-center gap-2.5 rounded-md px-1", PRESSABLE_ROW)}>
        <BotAvatar bot={face.bot} size={34} state={face.expression} animated={false} label="" />
        <div className="grid min-w-0">
          <h1 className="flex min-w-0 font-semibold text-lg">
            <RowButton aria-label={translate("chat.openProfileAria", { name })} onClick={openProfile}>
              {name}
            </RowButton>
          </h1>
          {count > 1 && <span className="text-ink-secondary text-sm">{translate("phone.threadCount", { count })}</span>}
        </div>
      </div>
    </header>
  );
}

function NoThreads({ botId, onStart }: { readonly botId: string; readonly onStart: () => void }) {
  const name = useAppStore(({ bots }) => bots.find(({ id }) => id === botId)?.name ?? "");
  return (
    <div className="flex flex-col items-center gap-3 px-8 pt-24 text-center">
      <p className="font-semibold text-xl">{translate("task.empty")}</p>
      <p className="text-balance text-ink-secondary">{translate("phone.threadsHint", { name })}</p>
      <Button size="large" variant="accent" onClick={onStart}>
        {translate("task.newShort")}
      </Button>
    </div>
  );
}
