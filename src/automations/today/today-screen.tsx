import { CalendarClock, Check, CircleCheck, Hand, MessagesSquare, Sparkles, Zap } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import { currentLanguage, translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { RoutineRun } from "@/lib/records/routine";
import { longDateLabel } from "@/lib/schedules/describe";
import { activeBotPresence, allThreadEntries } from "@/lib/threads/thread-entries";
import { threadTitle } from "@/lib/threads/thread-title";
import { formatClockTime } from "@/lib/time/clock-time";
import { dateFormat, isSameDay } from "@/lib/time/date-format";
import { BotAvatar } from "@/mascot";
import { collectNeedsYou, NeedsYouInbox } from "@/sidebar";
import { ownsThread, useAppStore, useDispatch, useStore } from "@/store";
import { openOwnThread } from "@/store/open-own-thread";
import { Button, Card, SelectField, ToolPage } from "@/ui";
import { OnceRoutinesLoaded, RoutinesError } from "../load-status";
import { useRefreshedRoutines } from "../use-refreshed-routines";
import { completedToday, dueLaterToday, endTimeOf, recentThreads, todayGreeting } from "./today-lists";

/** English in every language, like everything that bots read. */
const BRIEF_PROMPT =
  "Give me my brief for today: what happened since yesterday, what's on today, and what needs me. Keep it short.";

/** An overview of the day across all bots: what is due, what is done, and what is waiting for the user. */
export function TodayScreen({ onBack }: { readonly onBack: () => void }) {
  useRefreshedRoutines();
  const bots = useAppStore((state) => state.bots);
  const visibleBots = bots.filter(({ hidden }) => !hidden);
  const now = Date.now();
  const date = longDateLabel(now);
  return (
    <ToolPage title={translate(todayGreeting(now))} detail={date} backLabel={translate("today.back")} onBack={onBack}>
      <RoutinesError />
      {visibleBots.length > 0 && <BriefCard bots={visibleBots} />}
      <div className="grid items-start gap-4 lg:grid-cols-2">
        <NeedsYouCard bots={bots} />
        <WorkingNowCard bots={bots} />
        {/* The keys remount the cards on a new day, because the cards memoise their lists. */}
        <LaterCard key={`later ${date}`} bots={bots} />
        <DoneCard key={`done ${date}`} bots={bots} />
      </div>
      <RecentCard bots={visibleBots} />
    </ToolPage>
  );
}

function BriefCard({ bots }: { readonly bots: readonly Bot[] }) {
  const store = useStore();
  const selectedId = useAppStore((state) => state.selectedId);
  const [chosenId, setChosenId] = useState("");
  const giver =
    bots.find(({ id }) => id === chosenId) ??
    bots.find(({ chiefOfStaff }) => chiefOfStaff) ??
    bots.find(({ id }) => id === selectedId) ??
    bots[0];
  if (!giver) return null;
  const { id } = giver;
  function requestBrief() {
    const threadId = openOwnThread(store, id);
    store.dispatch({ type: "send", botId: id, text: BRIEF_PROMPT, threadId });
  }
  return (
    <Card
      face={<BotAvatar bot={giver} size={28} state="happy" label="" />}
      title={translate("today.brief.title")}
      hint={translate("today.brief.subtitle")}
      action={
        <div className="flex flex-wrap items-center gap-2">
          {bots.length > 1 && (
            <SelectField
              label={translate("today.brief.who")}
              value={id}
              onChange={({ target }) => setChosenId(target.value)}
            >
              {bots.map((bot) => (
                <option key={bot.id} value={bot.id}>
                  {bot.name}
                </option>
              ))}
            </SelectField>
          )}
          <Button variant="accent" size="large" icon={<Sparkles />} onClick={requestBrief}>
            {translate("today.brief.get")}
          </Button>
        </div>
      }
    />
  );
}

function NeedsYouCard({ bots }: { readonly bots: readonly Bot[] }) {
  const { selectThread } = useStore();
  const runs = useAppStore(({ routineRuns }) => routineRuns);
  const groups = useAppStore((state) => state.groups);
  const pendingQueued = useAppStore((state) => state.pendingQueued);
  const inbox = collectNeedsYou(bots, runs, allThreadEntries({ bots, groups, pendingQueued }));
  return (
    <Card icon={<Hand />} title={translate("today.needsYou")} tone="warning">
      <div className="-mx-2">
        <NeedsYouInbox inbox={inbox} onJump={selectThread} onClose={() => {}} />
      </div>
    </Card>
  );
}

function WorkingNowCard({ bots }: { readonly bots: readonly Bot[] }) {
  const { selectThread } = useStore();
  const groups = useAppStore((state) => state.groups);
  const pendingQueued = useAppStore((state) => state.pendingQueued);
  const active = activeBotPresence({ bots, groups, pendingQueued });
  return (
    <Card icon={<Zap />} title={translate("today.workingNow")}>
      {active.length === 0 && <TodayNote>{translate("today.workingNow.empty")}</TodayNote>}
      {active.map(({ bot, presence, threadId }) => {
        const isWaiting = presence === "waiting";
        return (
          <TodayRow key={bot.id} onClick={() => selectThread({ botId: bot.id, threadId })}>
            <BotAvatar bot={bot} size={28} state={isWaiting ? "listening" : "working"} label="" />
            <span className="min-w-0 flex-1 truncate font-medium">{bot.name}</span>
            <span className={isWaiting ? "text-sm text-warning" : "text-ink-secondary text-sm"}>
              {translate(isWaiting ? "today.waitingOnYou" : "today.working")}
            </span>
          </TodayRow>
        );
      })}
    </Card>
  );
}

function LaterCard({ bots }: { readonly bots: readonly Bot[] }) {
  const routines = useAppStore((state) => state.routines);
  // Memoised on purpose: the lists change only with the routines, not as time passes.
  const due = useMemo(() => dueLaterToday(routines, Date.now()), [routines]);
  return (
    <Card icon={<CalendarClock />} title={translate("today.later")}>
      {due.length === 0 && (
        <OnceRoutinesLoaded>
          <TodayNote>{translate("today.later.empty")}</TodayNote>
        </OnceRoutinesLoaded>
      )}
      <ul>
        {due.map(({ id, name, nextRunAt, botId }) => (
          <li key={id} className="flex min-h-9 items-center gap-3">
            <TimeCell at={nextRunAt} />
            <span className="min-w-0 flex-1 truncate font-medium">{name}</span>
            <span className="max-w-2/5 truncate text-ink-secondary text-sm">
              {bots.find((bot) => bot.id === botId)?.name}
            </span>
          </li>
        ))}
      </ul>
    </Card>
  );
}

function DoneCard({ bots }: { readonly bots: readonly Bot[] }) {
  const dispatch = useDispatch();
  const { selectThread } = useStore();
  const runs = useAppStore(({ routineRuns }) => routineRuns);
  const done = useMemo(() => completedToday(runs, Date.now()), [runs]);
  /** Opens the run's thread. If that belongs to none of the user's bots, opens the run logs instead. */
  function openRun({ botId, routineId, threadId = "", resultsThreadId }: RoutineRun) {
    const thread = threadId || resultsThreadId;
    if (thread && bots.some((bot) => ownsThread(bot, thread))) selectThread({ botId, threadId: thread });
    else dispatch({ type: "showRoutines", section: "logs", routineId, botId });
  }
  return (
    <Card icon={<CircleCheck />} title={translate("today.done")}>
      {done.length === 0 && (
        <OnceRoutinesLoaded>
          <TodayNote>{translate("today.done.empty")}</TodayNote>
        </OnceRoutinesLoaded>
      )}
      {done.map((run) => (
        <TodayRow key={run.id} onClick={() => openRun(run)}>
          <TimeCell at={endTimeOf(run)} />
          <span className="min-w-0 flex-1 truncate font-medium">{run.routineName}</span>
          <Check className="text-success" />
        </TodayRow>
      ))}
    </Card>
  );
}

function RecentCard({ bots }: { readonly bots: readonly Bot[] }) {
  const { selectThread } = useStore();
  const recent = recentThreads(bots);
  return (
    <Card icon={<MessagesSquare />} title={translate("today.recent")}>
      {recent.length === 0 && <TodayNote>{translate("today.recent.empty")}</TodayNote>}
      <div className="grid gap-x-4 md:grid-cols-2">
        {recent.map(({ bot, thread, at }) => (
          <TodayRow key={thread.threadId} onClick={() => selectThread({ botId: bot.id, threadId: thread.threadId })}>
            <BotAvatar bot={bot} size={26} state="happy" animated={false} label="" />
            <span className="min-w-0 flex-1">
              <span className="block truncate font-medium">{threadTitle(thread)}</span>
              <span className="block truncate text-ink-secondary text-sm">
                {bot.name} · {threadTime(at)}
              </span>
            </span>
            {thread.unread && (
              <span role="img" aria-label={translate("today.unread")} className="size-2 rounded-full bg-accent" />
            )}
          </TodayRow>
        ))}
      </div>
    </Card>
  );
}

function TodayRow({ onClick, children }: { readonly onClick: () => void; readonly children: ReactNode }) {
  return (
    <button
      type="button"
      className="-mx-2 flex min-h-9 w-[calc(100%+1rem)] items-center gap-3 rounded-md px-2 py-1 text-start -outline-offset-2 transition-colors hover:bg-raised"
      onClick={onClick}
    >
      {children}
    </button>
  );
}

function TodayNote({ children }: { readonly children: ReactNode }) {
  return <p className="py-1.5 text-ink-secondary">{children}</p>;
}

function TimeCell({ at }: { readonly at: number }) {
  return <span className="fact min-w-16 flex-none text-ink-secondary">{formatClockTime(at)}</span>;
}

/** The time of day for today, otherwise the date with its weekday. */
function threadTime(at: number): string {
  if (isSameDay(at, Date.now())) return formatClockTime(at);
  return dateFormat(currentLanguage(), "day").format(at);
}
