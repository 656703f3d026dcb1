import { revealHiddenText } from "@shared/values/reveal-hidden-text";
import { Folder, Monitor, Terminal } from "lucide-react";
import { type ReactNode, useEffect, useId, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import type { ComputerAsk } from "@/lib/records/computer";
import { BotAvatar } from "@/mascot";
import type { AvatarBot } from "@/mascot/bot-avatar";
import { Button } from "@/ui";
import { ModalLayer } from "@/ui/modal-layer";

export type ComputerDecision = "allow" | "deny";

export interface ComputerAskDialogProps {
  readonly ask: ComputerAsk;
  readonly bot: AvatarBot;
  /** The user's decision while it is being sent. */
  readonly decided: ComputerDecision | undefined;
  readonly onDecide: (decision: ComputerDecision) => void;
}

const PRESS_GUARD_MS = 500;
const TYPING_PAUSE_MS = 1500;

/**
 * Asks whether a bot may use this computer. If the user is typing in the app, the dialog waits for a pause, because it
 * takes the focus, and the rest of the sentence would be lost. If they are typing in another program, it opens at once,
 * because their next keys would otherwise end up in a message to the bot.
 */
export function ComputerAskDialog(props: ComputerAskDialogProps) {
  const [isWriting] = useState(() => props.ask.wasWindowActive && isFieldInUse());
  const hasPaused = useKeyPause(TYPING_PAUSE_MS);
  return (!isWriting || hasPaused) && <RequestDialog {...props} />;
}

/** Whether a text field that is not empty has the focus. */
function isFieldInUse(): boolean {
  const { activeElement: field } = document;
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) return field.value !== "";
  return field instanceof HTMLElement && field.isContentEditable;
}

/** Lists the commands or paths that the bot requests. */
function RequestDialog({ ask, bot, decided, onDecide }: ComputerAskDialogProps) {
  const { capability, targets } = ask;
  const name = ask.botName || translate("composer.busy.aBot");
  const titleId = useId();
  const hintId = useId();
  // Ignore presses at first, because the dialog may open while the user is typing or double-clicking.
  const isArmed = useKeyPause(PRESS_GUARD_MS);
  const allowButton = useRef<HTMLButtonElement>(null);
  const [openedAt] = useState(() => performance.now());
  const isFolderAsk = capability === "filesystem" && targets.length > 0;
  return (
    <ModalLayer
      role="alertdialog"
      aria-modal="true"
      aria-labelledby={titleId}
      aria-describedby={hintId}
      // A click or Escape that was meant for the page must not deny a request that the user has not read.
      onClose={() => performance.now() - openedAt > PRESS_GUARD_MS && onDecide("deny")}
      focus={() => allowButton.current}
      backdropClassName="items-center justify-center p-4"
      className="flex max-h-[calc(100dvh-2rem)] w-full max-w-115 flex-col rounded-xl bg-card p-5 pb-4 shadow-lg"
    >
      <header className="flex flex-none items-center gap-3">
        <BotAvatar bot={bot} size={36} label="" />
        <h2 id={titleId} className="wrap-anywhere max-h-42 min-w-0 flex-1 overflow-y-auto font-semibold text-xl">
          {isFolderAsk
            ? translate("computerAsk.folderTitle", { name })
            : translate("computerAsk.title", { name, what: requestedAction(ask) })}
        </h2>
      </header>
      {targets.length > 0 && (
        <ul className="mt-4 min-h-0 overflow-y-auto rounded-lg bg-inset px-3 py-1">
          {targets.map((target) => (
            <li key={target} className="flex gap-2.5 py-1.5">
              <span className="text-ink-secondary">{iconOf(capability)}</span>
              <code dir="ltr" className="fact wrap-anywhere min-w-0 flex-1 whitespace-pre-wrap">
                {revealHiddenText(target)}
              </code>
            </li>
          ))}
        </ul>
      )}
      <p id={hintId} className="mt-3 flex-none text-ink-secondary">
        {translate("computerAsk.hint")}
      </p>
      <div className="mt-5 flex flex-none justify-end gap-2">
        <Button size="large" disabled={decided !== undefined} onClick={() => onDecide("deny")}>
          {translate("computerAsk.deny")}
        </Button>
        <Button
          ref={allowButton}
          size="large"
          variant="accent"
          disabled={decided !== undefined}
          aria-disabled={!isArmed}
          onClick={() => isArmed && onDecide("allow")}
        >
          {translate(decided === "allow" ? "computerAsk.allowing" : "computerAsk.allow")}
        </Button>
      </div>
    </ModalLayer>
  );
}

/** Whether no key has been pressed for this long since the component was mounted. Once true, it stays true. */
function useKeyPause(pauseMs: number): boolean {
  const [hasPaused, setPaused] = useState(false);
  useEffect(() => {
    if (hasPaused) return;
    let timer: number;
    const restartTimer = () => {
      clearTimeout(timer);
      timer = window.setTimeout(() => setPaused(true), pauseMs);
    };
    restartTimer();
    window.addEventListener("keydown", restartTimer, true);
    return () => {
      clearTimeout(timer);
      window.removeEventListener("keydown", restartTimer, true);
    };
  }, [hasPaused, pauseMs]);
  return hasPaused;
}

/** The action, as a phrase for the title. */
function requestedAction({ capability, commands }: ComputerAsk): string {
  switch (capability) {
    case "filesystem":
      return translate("computerAsk.what.files");
    case "shell":
      return commands.length > 0
        ? translate("computerAsk.what.command", { commands: revealHiddenText(commands.join("; ")) })
        : translate("computerAsk.what.commands");
    case "zoravar":
      return translate("computerAsk.what.screen");
    default:
      return translate("computerAsk.what.other", { capability });
  }
}

function iconOf(capability: string): ReactNode {
  if (capability === "shell") return <Terminal />;
  return capability === "zoravar" ? <Monitor /> : <Folder />;
}
