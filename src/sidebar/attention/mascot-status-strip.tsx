import { translate } from "@/lib/language/translate";
import { type Presence, presenceLabel } from "@/lib/threads/presence";
import { activeBotPresence } from "@/lib/threads/thread-entries";
import type { AppState } from "@/store";
import { useDerived } from "@/store/use-derived";
import { avatarBotOf, BotFace, botFaceExpression } from "@/ui/bot-face";
import { useOpenThread } from "../use-open-thread";

/** Maximum number of avatars; the rest become a "+N" count. */
const STATUS_STRIP_MAX = 4;

/**
 * Avatars of the bots that are working or waiting for the user, with a count. They are shown inside the empty search
 * field, so that the layout does not move when a bot starts or stops.
 */
export function MascotStatusStrip() {
  const openThread = useOpenThread();
  const busy = useDerived(busyBots);
  if (busy.length === 0) return null;
  const waiting = busy.filter(({ presence }) => presence === "waiting").length;
  const others = busy.length - STATUS_STRIP_MAX;
  return (
    <section
      aria-label={translate("statusStrip.aria")}
      className="pointer-events-none absolute inset-y-0 right-2.5 flex max-w-3/5 flex-row-reverse items-center gap-2 [--under:var(--color-raised)]"
    >
      <span className="pointer-events-auto flex flex-none -space-x-1.5">
        {busy.slice(0, STATUS_STRIP_MAX).map(({ bot, presence, expression, threadId }) => (
          <button
            key={bot.id}
            type="button"
            aria-label={`${bot.name}, ${presenceLabel(presence)}`}
            title={`${bot.name} · ${presenceLabel(presence)}`}
            className="rounded-sm"
            onClick={() => openThread({ botId: bot.id, threadId })}
          >
            <BotFace bot={bot} presence={presence} state={expression} size={22} />
          </button>
        ))}
        {others > 0 && (
          <span className="z-1 grid h-5.5 min-w-5.5 place-items-center rounded-full bg-raised px-1 font-mono text-2xs">
            +{others}
          </span>
        )}
      </span>
      <span className={waiting > 0 ? "truncate text-sm text-warning" : "truncate text-ink-secondary text-sm"}>
        {statusSummary(waiting, busy.length)}
      </span>
    </section>
  );
}

function statusSummary(waiting: number, all: number): string {
  if (waiting === 0) return translate("statusStrip.working", { count: all });
  return translate(waiting === 1 ? "statusStrip.needsOne" : "statusStrip.needsMany", { count: waiting });
}

interface BusyBot {
  readonly bot: ReturnType<typeof avatarBotOf> & { readonly id: string };
  readonly presence: Presence;
  readonly expression: ReturnType<typeof botFaceExpression>;
  /** The thread that clicking the avatar opens. */
  readonly threadId: string;
}

function busyBots(state: AppState): readonly BusyBot[] {
  return activeBotPresence(state).map(({ bot, presence, threadId }) => ({
    bot: { ...avatarBotOf(bot), id: bot.id },
    presence,
    expression: botFaceExpression(bot, presence),
    threadId,
  }));
}
