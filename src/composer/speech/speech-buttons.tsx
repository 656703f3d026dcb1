import { AudioLines, Mic } from "lucide-react";
import { type PointerEvent, useRef } from "react";
import { focusComposer } from "@/lib/drafts/focus-composer";
import { translate } from "@/lib/language/translate";
import { clockDuration } from "@/lib/time/duration";
import { ElapsedTimer, IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { Speech } from "./use-speech";

/** A shorter press is a tap: the recording continues until the next press. */
const HOLD_TAP_MS = 400;
/**
 * A recording that is shorter than this is not sent when the button is released, because the press may have been
 * accidental.
 */
const HOLD_MIN_RECORD_MS = 500;

export interface SpeechButtonsProps {
  readonly speech: Speech;
  /** Whether a new recording or dictation can be started. One in progress stays visible in any case. */
  readonly isOffered: boolean;
}

/** The voice message and dictation buttons. */
export function SpeechButtons({ speech, isOffered }: SpeechButtonsProps) {
  const { dictation, voiceMessage } = speech;
  const isDictating = dictation.status !== "idle";
  const isMessaging = voiceMessage.state !== "idle";
  if (!dictation.isAvailable) return null;
  return (
    <>
      {!isDictating && (isMessaging || isOffered) && <VoiceMessageButton speech={speech} />}
      {!isMessaging && (isDictating || isOffered) && <DictationButton speech={speech} />}
    </>
  );
}

function DictationButton({ speech: { dictation, ring } }: { readonly speech: Speech }) {
  const isListening = dictation.status === "listening";
  return (
    <span className="relative flex">
      {isListening && <LevelRing ref={ring} />}
      <IconButton
        icon={<Mic />}
        label={translate(isListening ? "composer.dictation.stop" : "composer.dictation.start")}
        hint={translate(isListening ? "composer.dictation.stopHint" : "composer.dictation.hint")}
        size="large"
        variant={isListening ? "danger" : "plain"}
        busy={dictation.status === "transcribing"}
        onClick={() => {
          (isListening ? dictation.stop : dictation.start)();
          focusComposer(); // so that Enter and Escape end the dictation
        }}
      />
    </span>
  );
}

/** Hold it to talk, or tap it to start and tap again to send. */
function VoiceMessageButton({ speech: { voiceMessage, ring } }: { readonly speech: Speech }) {
  const { state, startedAt, start, finish } = voiceMessage;
  const press = useRef<{ readonly at: number; readonly hasStarted: boolean }>(undefined);
  const isRecording = state === "recording";

  function beginPress(event: PointerEvent<HTMLButtonElement>) {
    if (event.button !== 0 || state === "starting" || state === "sending") return;
    event.currentTarget.setPointerCapture(event.pointerId);
    press.current = { at: Date.now(), hasStarted: state === "idle" };
    if (state === "idle") start();
  }
  function endPress() {
    const ended = press.current;
    press.current = undefined;
    if (!ended) return;
    const now = Date.now();
    const isHeld = now - ended.at >= HOLD_TAP_MS && startedAt !== undefined && now - startedAt >= HOLD_MIN_RECORD_MS;
    if (!ended.hasStarted || isHeld) finish();
  }
  return (
    <span className="relative flex items-center">
      {isRecording && <LevelRing ref={ring} />}
      <IconButton
        icon={<AudioLines />}
        label={translate(isRecording ? "voice.send" : "voice.start")}
        hint={translate(isRecording ? "voice.sendHint" : "voice.startHint")}
        size="large"
        variant={isRecording ? "danger" : "plain"}
        className={classNames("touch-none", isRecording && "w-18! phone:w-22! justify-items-end! pe-2.5")}
        busy={state === "starting" || state === "sending"}
        // Keeps the focus in the message box. On this button, a space in the user's next words would start a recording.
        onMouseDown={(event) => event.preventDefault()}
        onPointerDown={beginPress}
        onPointerUp={endPress}
        onPointerCancel={() => {
          press.current = undefined;
        }}
        onContextMenu={(event) => event.preventDefault()}
        onClick={({ detail }) => {
          // A pointer's click has already been handled as a press.
          if (detail === 0) (state === "idle" ? start : finish)();
        }}
      />
      {startedAt !== undefined && (
        // Placed over the button, not inside it: the button's accessible name must not change every second.
        <ElapsedTimer
          since={startedAt}
          format={clockDuration}
          className="pointer-events-none absolute start-2.5 text-danger-ink"
        />
      )}
    </span>
  );
}

/** A halo that grows with the input level. */
function LevelRing({ ref }: { readonly ref: Speech["ring"] }) {
  return (
    <span
      ref={ref}
      className="absolute inset-0 rounded-sm shadow-[0_0_0_calc(var(--mic-level,0)*8px)_var(--color-danger-tint)]"
    />
  );
}
