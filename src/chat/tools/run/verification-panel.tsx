import { Check, ChevronDown, ChevronUp, ListChecks, X } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { Button, IconButton, Spinner, Tooltip } from "@/ui";
import { hasVerified, summarizeVerification, type VerificationStep } from "./verification-run";

const SHOWN_UNFOLDED = 6;

export interface VerificationPanelProps {
  readonly steps: readonly VerificationStep[];
  readonly canSave: boolean;
  /** Whether the bot has already proposed a skill from this run. */
  readonly staged: boolean;
  readonly folded?: boolean;
  readonly onSave: () => void;
  readonly onDismiss: () => void;
}

/** Lists the commands that the bot ran for the last request. It collapses to a one-line summary. */
export function VerificationPanel(panel: VerificationPanelProps) {
  const { steps, canSave, staged, folded = steps.length > SHOWN_UNFOLDED, onSave, onDismiss } = panel;
  const [isFolded, setFolded] = useState(folded);
  if (steps.length === 0) return null;
  const saveHint = translate("chat.verify.saveHint");
  const save = canSave && !staged && (
    <Tooltip text={saveHint}>
      <Button aria-description={saveHint} onClick={onSave}>
        {translate("chat.verify.save")}
      </Button>
    </Tooltip>
  );
  return (
    <section
      aria-label={translate("chat.verify.aria")}
      data-testid="verification-panel"
      className="min-w-0 rounded-lg border bg-card"
    >
      <header className="flex min-h-10 items-center gap-2 py-1 pr-1.5 pl-3">
        <ListChecks className="text-ink-secondary" />
        {!isFolded && <h2 className="font-medium">{translate("chat.verify.title")}</h2>}
        <span aria-live="polite" className="min-w-0 flex-1 text-ink-secondary phone:text-sm">
          {summarizeVerification(steps)}
        </span>
        {isFolded && save}
        <IconButton
          icon={isFolded ? <ChevronUp /> : <ChevronDown />}
          label={translate(isFolded ? "chat.verify.expand" : "chat.verify.collapse")}
          aria-expanded={!isFolded}
          onClick={() => setFolded(!isFolded)}
        />
        <IconButton icon={<X />} label={translate("chat.verify.dismiss")} onClick={onDismiss} />
      </header>
      {!isFolded && (
        <>
          <ol
            // biome-ignore lint/a11y/noNoninteractiveTabindex: it must be focusable to scroll by keyboard
            tabIndex={0}
            aria-label={translate("chat.verify.steps")}
            className="grid max-h-56 gap-1 overflow-y-auto border-t px-3 py-2"
          >
            {steps.map((step) => (
              <StepLine key={step.id} step={step} />
            ))}
          </ol>
          {(staged || save) && (
            <footer className="flex flex-wrap items-center gap-2 border-t px-3 py-2 text-ink-secondary text-sm">
              {save}
              {staged ? translate("chat.verify.staged") : saveHint}
            </footer>
          )}
        </>
      )}
    </section>
  );
}

function StepLine({ step }: { readonly step: VerificationStep }) {
  const { label, command, status } = step;
  return (
    <li className="flex min-w-0 items-center gap-2">
      <VerifyStepIcon status={status} />
      <span className="flex-none">{label}</span>
      {hasVerified(step) && (
        <span className="flex-none text-sm text-success">{translate("chat.verify.verifiedTag")}</span>
      )}
      <span dir="ltr" title={command} className="fact truncate text-ink-secondary">
        {command}
      </span>
    </li>
  );
}

const STATUS_NAMES = {
  running: "toolDetail.running",
  passed: "toolDetail.completed",
  failed: "toolDetail.failed",
} as const;

function VerifyStepIcon({ status }: Pick<VerificationStep, "status">) {
  const label = translate(STATUS_NAMES[status]);
  if (status === "running") return <Spinner label={label} className="size-3.5" />;
  return status === "passed" ? (
    <Check role="img" aria-label={label} className="size-3.5 text-success" />
  ) : (
    <X role="img" aria-label={label} className="size-3.5 text-danger" />
  );
}
