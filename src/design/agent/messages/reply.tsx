import type { DesignAgentStep } from "@shared/design-agent/turns";
import { Check, ChevronRight, FileText, Globe, type LucideIcon, Pencil, Terminal, X } from "lucide-react";
import { useId, useState } from "react";
import { MessageMarkdown } from "@/markdown";
import { Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { ReplyRow } from "../chat/rows";
import { ImageResultCard } from "./image-result";
import { extractImageRefs, stepsSummary } from "./texts";

/** The agent's steps and text in one turn. */
export function Reply({ row: { text: markdown, steps, live } }: { readonly row: ReplyRow }) {
  // Images are shown only after the turn, because the link to an image may be incomplete while the reply grows.
  const { text, refs } = extractImageRefs(markdown);
  return (
    // Screen readers must not announce each word. When the turn has ended, another element replaces this one, and is
    // announced as a whole.
    <article aria-label="Design agent" aria-live={live ? "off" : undefined} className="flex min-w-0 flex-col gap-2">
      {steps.length > 0 && <Steps steps={steps} live={live} />}
      {text.trim() && (
        <div className="leading-relaxed">
          <MessageMarkdown text={text} streaming={live} isFile />
        </div>
      )}
      {!live && refs.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {refs.map((source) => (
            <ImageResultCard key={source} source={source} />
          ))}
        </div>
      )}
    </article>
  );
}

/** The steps of a turn: a list while the turn runs, then one line that can be expanded. */
function Steps({ steps, live }: { readonly steps: readonly DesignAgentStep[]; readonly live: boolean }) {
  const [isOpen, setOpen] = useState(false);
  const listId = useId();
  return (
    <div>
      {!live && (
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={listId}
          className="flex max-w-full items-center gap-1 rounded-sm text-ink-secondary transition-colors hover:text-ink"
          onClick={() => setOpen(!isOpen)}
        >
          <ChevronRight className={classNames("size-3 flex-none transition-transform", isOpen && "rotate-90")} />
          <span className="truncate">{stepsSummary(steps)}</span>
        </button>
      )}
      <ul
        id={listId}
        hidden={!live && !isOpen}
        className={classNames("ml-1.5 flex flex-col gap-1 border-accent/48 border-l pl-3", !live && isOpen && "mt-1.5")}
      >
        {steps.map((step, index) => (
          <li
            key={step.id ?? `step-${index}`}
            className={classNames(
              "flex min-w-0 items-center gap-2",
              step.status === "running" ? "text-ink" : "text-ink-secondary",
            )}
          >
            <StepStatusIcon step={step} />
            <span className="truncate" title={step.label}>
              {step.label}
            </span>
          </li>
        ))}
      </ul>
    </div>
  );
}

const STEP_ICONS: Readonly<Record<NonNullable<DesignAgentStep["kind"]>, LucideIcon>> = {
  write: Pencil,
  run: Terminal,
  web: Globe,
  read: FileText,
  other: Check,
};

function StepStatusIcon({ step: { kind = "other", status } }: { readonly step: DesignAgentStep }) {
  if (status === "running") return <Spinner className="size-3.5 flex-none" />;
  if (status === "failed") return <X role="img" aria-label="Failed" className="size-3.5 flex-none text-danger" />;
  const Icon = STEP_ICONS[kind];
  return <Icon className="size-3.5 flex-none text-ink-tertiary" />;
}
