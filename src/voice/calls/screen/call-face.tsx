import type { CSSProperties } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { mascotGradient } from "@/mascot/colors";
import { ErrorLine } from "@/ui";
import type { LiveCall, LiveCallView } from "../live-call";
import { lastWords } from "./call-words";
import { toSpokenText } from "./spoken-text";

const SIZE = 240;

/** How much the rings grow with the bot's voice. Larger ones would cross the words below. */
const RING_REACHES = [0.12, 0.28];

/** The bot's avatar, animated by the voice of the call. Pressing it interrupts the bot. */
export function CallFace({
  bot,
  call,
  view,
}: {
  readonly bot: Bot;
  readonly call: LiveCall;
  readonly view: LiveCallView;
}) {
  const [, colour] = mascotGradient(bot.color);
  const ring: CSSProperties = { borderColor: `color-mix(in oklab, ${colour} 48%, transparent)` };
  const isTalking = view.call.agentTalking;
  return (
    <button
      type="button"
      title={isTalking ? translate("faceToFace.interrupt") : undefined}
      aria-label={isTalking ? translate("faceToFace.interrupt") : bot.name}
      className="relative grid flex-none place-items-center rounded-full p-4"
      onClick={call.interrupt}
    >
      {RING_REACHES.map((reach) => (
        <span
          key={reach}
          aria-hidden="true"
          className="absolute inset-5 rounded-full border-2 opacity-[min(0.9,3*var(--voice-level,0))] transition-[scale,opacity] motion-reduce:hidden"
          style={{ ...ring, scale: `calc(1 + ${reach} * var(--voice-level, 0))` }}
        />
      ))}
      <BotAvatar bot={bot} size={SIZE} state="listening" speaks lipSync={call.voice} />
    </button>
  );
}

interface CallWordsProps {
  readonly view: LiveCallView;
  readonly maxLength: number;
}

/** The errors of a call, and the last words of each side. */
export function CallWords({ view, maxLength }: CallWordsProps) {
  const { error, call, hasFallenBack } = view;
  const words = lastWords(call);
  return (
    <div className="flex w-full max-w-140 flex-col items-center gap-3 text-center">
      <ErrorLine text={error ?? call.error ?? ""} />
      {hasFallenBack && <p className="text-ink-secondary text-sm">{translate("faceToFace.fallback")}</p>}
      {/* `aria-busy` keeps screen readers from reading the words aloud while the bot itself is talking. */}
      <p aria-live="polite" aria-busy={call.agentTalking} className="min-h-14 text-pretty text-xl">
        {toSpokenText(words.bot, maxLength)}
      </p>
      {words.user && <p className="line-clamp-2 text-ink-secondary text-lg">“{words.user}”</p>}
    </div>
  );
}
