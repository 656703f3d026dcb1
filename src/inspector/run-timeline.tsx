import { Check, CircleAlert, CircleDot, Copy } from "lucide-react";
import { useState } from "react";
import { tryCopyText } from "@/lib/clipboard/copy-text";
import { translate } from "@/lib/language/translate";
import { formatClockTime } from "@/lib/time/clock-time";
import { Button, Spinner } from "@/ui";
import { type RunStep, runStepsAsText } from "./run-steps";

const MAX_SHOWN = 200;

const TITLES = {
  task: "inspector.run.userInput",
  screen: "inspector.run.screen",
  result: "inspector.run.response",
} as const;

/** The latest steps of a thread, which can be copied. */
export function RunTimeline({ events }: { readonly events: readonly RunStep[] }) {
  const [copied, setCopied] = useState<boolean>();
  const shown = events.slice(-MAX_SHOWN);
  return (
    <div
      role="tabpanel"
      aria-label={translate("inspector.run.title")}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it must be focusable to scroll by keyboard
      tabIndex={0}
      className="min-h-0 flex-1 overflow-y-auto p-4 -outline-offset-2"
    >
      <p className="text-ink-secondary text-sm">{translate("inspector.run.hint")}</p>
      {shown.length > 0 ? (
        <Button
          icon={copied ? <Check /> : <Copy />}
          className="mt-3"
          onClick={async () => setCopied(await tryCopyText(runStepsAsText(shown)))}
        >
          {translate("inspector.run.copy")}
        </Button>
      ) : (
        <p className="mt-4">{translate("inspector.run.empty")}</p>
      )}
      <p role="status" className="mt-2 text-ink-secondary text-sm empty:hidden">
        {copied !== undefined && translate(copied ? "inspector.run.copied" : "inspector.run.copyFailed")}
      </p>
      {events.length > MAX_SHOWN && (
        <p className="mt-2 text-ink-secondary text-sm">{translate("inspector.run.recent", { count: MAX_SHOWN })}</p>
      )}
      <ol aria-label={translate("inspector.run.title")} className="mt-4 grid gap-3 empty:hidden">
        {shown.map((step) => (
          <RunStepItem key={step.id} step={step} />
        ))}
      </ol>
    </div>
  );
}

function RunStepItem({ step: { at, kind, label, command, state } }: { readonly step: RunStep }) {
  return (
    <li className="flex min-w-0 gap-2.5">
      <span className="grid h-5 flex-none place-items-center">
        <StateIcon state={state} />
      </span>
      <div className="min-w-0 flex-1">
        <div className="flex items-baseline gap-2">
          <span className="wrap-anywhere min-w-0 flex-1 font-medium">
            {kind === "tool" ? label : translate(TITLES[kind])}
          </span>
          <time dateTime={new Date(at).toISOString()} className="flex-none text-ink-secondary text-sm">
            {formatClockTime(at)}
          </time>
        </div>
        {command && (
          <pre className="wrap-anywhere mt-1 whitespace-pre-wrap rounded-sm bg-inset px-2 py-1 font-mono text-xs">
            {command}
          </pre>
        )}
        {kind === "tool" && <p className="mt-0.5 text-ink-secondary text-sm">{translate(`inspector.run.${state}`)}</p>}
      </div>
    </li>
  );
}

function StateIcon({ state }: Pick<RunStep, "state">) {
  switch (state) {
    case "failed":
      return <CircleAlert className="text-danger" />;
    case "complete":
      return <Check className="text-success" />;
    case "running":
      return <Spinner />;
    case "observed":
      return <CircleDot className="text-ink-tertiary" />;
  }
}
