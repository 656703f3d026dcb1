import { ArrowUp, MessageCircle, Mic } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";

/** A dictation service that writes into the composer's text. */
export interface Dictation {
  readonly phase: "idle" | "recording" | "transcribing";
  /** The microphone's level, from 0 to 1. */
  readonly level: number;
  readonly error?: { readonly text: string; readonly settingsPane?: "mic" | "speech" };
  readonly toggle: () => void;
}

interface PortalComposerProps {
  readonly botName: string;
  readonly busy: boolean;
  /** Whether the composer is to the left of the mascot. */
  readonly left: boolean;
  readonly onSend: (text: string) => void;
  readonly onClose: () => void;
}

/** A speech bubble beside the mascot that sends the bot a message. The app has no dictation service to give it yet. */
export function PortalComposer(props: PortalComposerProps) {
  const [text, setText] = useState("");
  return <ComposerBubble {...props} text={text} onText={setText} />;
}

interface ComposerBubbleProps extends PortalComposerProps {
  readonly text: string;
  readonly onText: (text: string) => void;
  /** Without one, there is no microphone button. */
  readonly dictation?: Dictation;
}

export function ComposerBubble({ botName, busy, left, text, dictation, onText, onSend, onClose }: ComposerBubbleProps) {
  const phase = dictation?.phase ?? "idle";
  const canSend = phase === "idle" && text.trim() !== "";
  const placeholders = {
    idle: `Ask ${botName} anything…`,
    recording: "Listening…",
    transcribing: "Writing down what you said…",
  };

  function handleKeyDown(event: KeyboardEvent) {
    const isSendKey = event.key === "Enter" && !event.shiftKey;
    if (isImeComposing(event.nativeEvent) || !(isSendKey || event.key === "Escape")) return;
    event.preventDefault();
    event.stopPropagation();
    if (phase === "recording") dictation?.toggle();
    else if (!isSendKey) onClose();
    else if (canSend) onSend(text.trim());
  }

  return (
    <div
      data-skin="linen"
      className={classNames(
        "portal-rise w-85 space-y-2 rounded-xl bg-white p-3 text-ink shadow-(--portal-shadow)",
        left ? "rounded-tr-xs" : "rounded-tl-xs",
      )}
    >
      <p className="flex items-center gap-1.5 text-ink-secondary text-sm">
        <MessageCircle className="size-3.5" />
        <span className="truncate font-semibold">Message {botName}</span>
        {busy && <span className="flex-none">· sends when this turn ends</span>}
      </p>
      <div className="flex items-end gap-1.5">
        <textarea
          ref={focusField}
          rows={1}
          aria-label={`Message ${botName}`}
          placeholder={placeholders[phase]}
          className="field-sizing-content max-h-24 min-w-0 flex-1 resize-none py-0.5 text-lg outline-none"
          value={text}
          onChange={({ target }) => onText(target.value)}
          onKeyDown={handleKeyDown}
        />
        {dictation && <MicrophoneButton {...dictation} />}
        <button
          type="button"
          aria-label="Send"
          title="Send (Enter)"
          disabled={!canSend}
          className="grid size-7 flex-none place-items-center rounded-full bg-(--portal-mascot) text-white disabled:opacity-35"
          onClick={() => onSend(text.trim())}
        >
          <ArrowUp />
        </button>
      </div>
      {dictation?.error && <DictationError {...dictation.error} />}
    </div>
  );
}

function MicrophoneButton({ phase, level, toggle }: Dictation) {
  const isRecording = phase === "recording";
  return (
    <button
      type="button"
      aria-label={translate(isRecording ? "composer.dictation.stop" : "composer.dictation.start")}
      title={translate(isRecording ? "composer.dictation.stopHint" : "composer.dictation.hint")}
      disabled={phase === "transcribing"}
      className="relative grid size-7 flex-none place-items-center rounded-full text-ink-secondary enabled:hover:bg-raised"
      onClick={toggle}
    >
      {isRecording && (
        <span className="absolute inset-0 rounded-full bg-(--portal-mascot)/20" style={{ scale: 1 + 0.7 * level }} />
      )}
      {phase === "transcribing" ? <Spinner /> : <Mic className="relative" />}
    </button>
  );
}

function DictationError({ text, settingsPane }: NonNullable<Dictation["error"]>) {
  const openSettings = desktopBridge()?.permOpenSettings;
  return (
    <p role="alert" className="text-sm text-warning">
      {text}{" "}
      {settingsPane && openSettings && (
        <button type="button" className="font-medium underline" onClick={() => openSettings(settingsPane)}>
          {translate("composer.dictation.openSettings")}
        </button>
      )}
    </p>
  );
}

function focusField(field: HTMLElement | null): void {
  field?.focus();
}
