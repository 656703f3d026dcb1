import { moveCaretToEnd } from "@shared/input/move-caret-to-end";
import { ArrowUp, MessageCircle, Mic } from "lucide-react";
import { type KeyboardEvent, type RefObject, useEffect, useRef } from "react";
import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";
import { botDraftId } from "@/lib/drafts/draft";
import { readKeptInput, useKeptInput } from "@/lib/drafts/kept-input";
import { isImeComposing } from "@/lib/keyboard/composition";
import { isSendKey, sendKeyLabel, useSendKey } from "@/lib/keyboard/send-key";
import { translate } from "@/lib/language/translate";
import { reportIfSettingsPageFails } from "@/lib/links/open-settings-page";
import { attachRecording, recordingFile } from "@/lib/voice/attach-recording";
import { Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { type Dictation, useDictation } from "@/voice";

interface BubbleProps {
  readonly botName: string;
  readonly busy: boolean;
  /** Whether the bot waits for approval. As in the chat, nothing can be sent until the user has decided. */
  readonly needsApproval: boolean;
  /** Whether the composer is to the left of the mascot. */
  readonly left: boolean;
  readonly onSend: (text: string) => void;
  readonly onClose: () => void;
}

const messageText = z.string();

interface PortalComposerProps extends BubbleProps {
  readonly botId: string;
  readonly threadId: string;
}

/**
 * A speech bubble beside the mascot that sends the bot a message. An unsent text is still there when it opens again.
 */
export function PortalComposer({ botId, threadId, onSend, ...props }: PortalComposerProps) {
  const id = `live desktop message ${threadId}`;
  const { value: text, change, discard: end } = useKeptInput(id, "", messageText);
  const ring = useRef<HTMLSpanElement>(null);
  const dictation = useDictation({
    resetKey: threadId,
    read: () => readKeptInput(id, messageText) ?? "",
    write: change,
    onLevel: (level) => ring.current?.style.setProperty("--mic-level", level.toFixed(2)),
    onUntranscribed: (recording) => attachRecording(botDraftId(botId, threadId), recordingFile(recording, "dictation")),
  });
  function send(message: string) {
    onSend(message);
    end();
  }
  return <ComposerBubble {...props} {...{ text, dictation, ring }} onText={change} onSend={send} />;
}

interface ComposerBubbleProps extends BubbleProps {
  readonly text: string;
  readonly onText: (text: string) => void;
  readonly dictation: Dictation;
  /** The element around the microphone button that grows with the input level, through its `--mic-level` property. */
  readonly ring?: RefObject<HTMLSpanElement | null>;
}

export function ComposerBubble(props: ComposerBubbleProps) {
  const { botName, busy, needsApproval, left, text, dictation, ring, onText, onSend, onClose } = props;
  const { status, problem } = dictation;
  const field = useRef<HTMLTextAreaElement>(null);
  const sendKey = sendKeyLabel(useSendKey());
  useEffect(() => moveCaretToEnd(field.current), []);
  const canSend = !needsApproval && status === "idle" && text.trim() !== "";
  const placeholders = {
    idle: `Ask ${botName} anything…`,
    listening: "Listening…",
    transcribing: "Writing down what you said…",
  };

  function handleKeyDown(event: KeyboardEvent) {
    const isSending = isSendKey(event.nativeEvent);
    if (isImeComposing(event.nativeEvent) || !(isSending || event.key === "Escape")) return;
    event.preventDefault();
    event.stopPropagation();
    if (status === "listening") dictation.stop();
    else if (!isSending) onClose();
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
        {busy && !needsApproval && <span className="flex-none">· sends when this turn ends</span>}
      </p>
      <div className="flex items-end gap-1.5">
        <textarea
          ref={field}
          // biome-ignore lint/a11y/noAutofocus: the user has just opened the composer
          autoFocus
          rows={1}
          aria-label={`Message ${botName}`}
          placeholder={placeholders[status]}
          className="field-sizing-content max-h-24 min-w-0 flex-1 resize-none py-0.5 text-lg outline-none"
          value={text}
          onChange={({ target }) => onText(target.value)}
          onKeyDown={handleKeyDown}
        />
        {dictation.isAvailable && (
          <MicrophoneButton
            dictation={dictation}
            ring={ring}
            onClick={() => field.current?.focus()} // so that Enter and Escape end the dictation
          />
        )}
        <button
          type="button"
          aria-label="Send"
          title={`Send (${sendKey})`}
          disabled={!canSend}
          className="grid size-7 flex-none place-items-center rounded-full bg-(--portal-mascot) text-white disabled:opacity-35"
          onClick={() => onSend(text.trim())}
        >
          <ArrowUp />
        </button>
      </div>
      {needsApproval && (
        <p role="alert" className="text-sm text-warning">
          {botName} needs your approval first. Answer the request in the chat; your message stays here.
        </p>
      )}
      {problem && <DictationProblem {...problem} />}
    </div>
  );
}

interface MicrophoneButtonProps extends Pick<ComposerBubbleProps, "dictation" | "ring"> {
  readonly onClick: () => void;
}

function MicrophoneButton({ dictation: { status, start, stop }, ring, onClick }: MicrophoneButtonProps) {
  const isListening = status === "listening";
  return (
    <button
      type="button"
      aria-label={translate(isListening ? "composer.dictation.stop" : "composer.dictation.start")}
      title={translate(isListening ? "composer.dictation.stopHint" : "composer.dictation.hint")}
      disabled={status === "transcribing"}
      className="relative grid size-7 flex-none place-items-center rounded-full text-ink-secondary enabled:hover:bg-raised"
      onClick={() => {
        (isListening ? stop : start)();
        onClick();
      }}
    >
      {isListening && (
        <span
          ref={ring}
          className="absolute inset-0 scale-[calc(1+0.7*var(--mic-level,0))] rounded-full bg-(--portal-mascot)/20"
        />
      )}
      {status === "transcribing" ? <Spinner /> : <Mic className="relative" />}
    </button>
  );
}

function DictationProblem({ message, settingsPane }: NonNullable<Dictation["problem"]>) {
  const openSettings = desktopBridge()?.permOpenSettings;
  return (
    <p role="alert" className="text-sm text-warning">
      {message}{" "}
      {settingsPane && openSettings && (
        <button
          type="button"
          className="font-medium underline"
          onClick={() => reportIfSettingsPageFails(openSettings(settingsPane))}
        >
          {translate("composer.dictation.openSettings")}
        </button>
      )}
    </p>
  );
}
