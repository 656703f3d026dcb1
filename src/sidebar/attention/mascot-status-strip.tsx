import { translate } from "@/lib/language/translate";
import { type Presence, presenceLabel } from "@/lib/threads/presence";
import { activeBotPresence, botThreadEntries } from "@/lib/threads/thread-entries";
import { orderThreads } from "@/lib/threads/thread-order";
import type { AppState } from "@/store";
import { BotFace, expressionOf, pictureOf } from "../bots/bot-face";
import { useDerived } from "../use-derived";
import { useOpenThread } from "../use-open-thread";

/** How many faces there is room for. */
const MOST_FACES = 7;

/** The faces of the bots that wait for the person or work, and how many they are. */
export function MascotStatusStrip() {
  const openThread = useOpenThread();
  const busy = useDerived(busyBots);
  if (busy.length === 0) return null;
  const waiting = busy.filter(({ presence }) => presence === "waiting").length;
  const others = busy.length - MOST_FACES;
  return (
    <section
      aria-label={translate("statusStrip.aria")}
      className="flex h-11 flex-none items-center gap-3 px-4.5 pt-0.5 [--under:var(--color-panel)] phone:[--under:var(--color-app)]"
    >
      <span className="flex -space-x-1.5">
        {busy.slice(0, MOST_FACES).map(({ bot, presence, expression, threadId }) => (
          <button
            key={bot.id}
            type="button"
            aria-label={`${bot.name}, ${presenceLabel(presence)}`}
            title={`${bot.name} · ${presenceLabel(presence)}`}
            className="rounded-sm"
            onClick={() => openThread({ botId: bot.id, threadId })}
          >
            <BotFace bot={bot} presence={presence} state={expression} size={26} />
          </button>
        ))}
        {others > 0 && (
          <span className="z-1 grid h-6.5 min-w-6.5 place-items-center rounded-full bg-raised px-1 font-mono text-2xs">
            +{others}
          </span>
        )}
      </span>
      <span className={waiting > 0 ? "truncate text-sm text-warning" : "truncate text-ink-secondary text-sm"}>
        {summaryOf(waiting, busy.length)}
      </span>
    </section>
  );
}

function summaryOf(waiting: number, all: number): string {
  if (waiting === 0) return translate("statusStrip.working", { count: all });
  return translate(waiting === 1 ? "statusStrip.needsOne" : "statusStrip.needsMany", { count: waiting });
}

interface BusyBot {
  readonly bot: ReturnType<typeof pictureOf> & { readonly id: string };
  readonly presence: Presence;
  readonly expression: ReturnType<typeof expressionOf>;
  /** The thread that it is busy in. */
  readonly threadId: string;
}

function busyBots({ bots, pendingQueued }: AppState): readonly BusyBot[] {
  return activeBotPresence(bots, pendingQueued).map(({ bot, presence }) => {
    const [first] = orderThreads(botThreadEntries(bot, pendingQueued), bot.threadId);
    const threadId = first?.threadId ?? bot.threadId;
    return { bot: { ...pictureOf(bot), id: bot.id }, presence, expression: expressionOf(bot, presence), threadId };
  });
}
