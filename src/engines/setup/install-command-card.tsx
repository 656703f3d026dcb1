import { ignored } from "@shared/errors/ignored";
import { Check, Copy, Terminal } from "lucide-react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { copyText } from "@/lib/clipboard/copy-text";
import { translate } from "@/lib/language/translate";
import { Button, Tooltip } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useBriefValue } from "@/ui/use-brief-value";

const FEEDBACK_MS = 2200;

export interface InstallCommandCardProps {
  readonly command: string;
  /** The label of the button that opens a terminal. */
  readonly actionLabel: string;
  /** Uses a single row, for use inside a notice. */
  readonly compact?: boolean;
}

/** A terminal command to copy. The desktop app can also open it in a terminal. */
export function InstallCommandCard({ command, actionLabel, compact = false }: InstallCommandCardProps) {
  const [feedback, showFeedback] = useBriefValue<"copied" | "opened">(FEEDBACK_MS);
  const openTerminal = desktopBridge()?.openInstallTerminal;
  const isCopied = feedback === "copied";
  const isOpened = feedback === "opened";

  async function copy() {
    if (await copyText(command)) showFeedback("copied");
  }
  async function open() {
    if (await openTerminal?.(command).catch(ignored("the command is copied instead"))) showFeedback("opened");
    else await copy();
  }

  const smallCopy = (
    <Tooltip text={translate("engineSetup.copyCommand")}>
      <Button
        variant="plain"
        aria-label={translate("engineSetup.copyCommand")}
        icon={<CopyIcon isDone={isCopied} />}
        onClick={() => void copy()}
      >
        {translate(isCopied ? "engineSetup.copied" : "engineSetup.copy")}
      </Button>
    </Tooltip>
  );
  if (compact) {
    return (
      <div className="flex min-w-0 items-center gap-1 rounded-md bg-inset p-0.5 pl-3">
        <code title={command} className="fact min-w-0 flex-1 select-all truncate">
          {command}
        </code>
        {smallCopy}
        {openTerminal && (
          <Tooltip text={actionLabel}>
            <Button
              variant="plain"
              aria-label={actionLabel}
              icon={<Terminal className="size-3.5" />}
              onClick={() => void open()}
            >
              {translate(isOpened ? "engineSetup.opened" : "engineSetup.terminal")}
            </Button>
          </Tooltip>
        )}
        <span aria-live="polite" className="sr-only">
          {isOpened && translate("engineSetup.openedHint")}
        </span>
      </div>
    );
  }
  return (
    <div className="grid grid-cols-1 gap-2">
      <div className="flex min-h-button items-center gap-1 rounded-md bg-inset p-0.5 pl-3">
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard */}
        <code tabIndex={0} className="fact min-w-0 flex-1 select-all overflow-x-auto whitespace-nowrap py-1">
          {command}
        </code>
        {openTerminal && smallCopy}
      </div>
      {openTerminal ? (
        <>
          <Button
            size="large"
            icon={isOpened ? <Check className="text-success" /> : <Terminal />}
            onClick={() => void open()}
          >
            {isOpened ? translate("engineSetup.terminalOpened") : actionLabel}
          </Button>
          <p aria-live="polite" className="text-ink-secondary text-sm">
            {translate(isOpened ? "engineSetup.pasteHint" : "engineSetup.copyOnOpenHint")}
          </p>
        </>
      ) : (
        <Button size="large" icon={<CopyIcon isDone={isCopied} />} onClick={() => void copy()}>
          {translate(isCopied ? "engineSetup.commandCopied" : "engineSetup.copyCommand")}
        </Button>
      )}
    </div>
  );
}

function CopyIcon({ isDone }: { readonly isDone: boolean }) {
  const Icon = isDone ? Check : Copy;
  return <Icon className={classNames("size-3.5", isDone && "text-success")} />;
}
