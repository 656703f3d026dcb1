import { ChevronDown, Wrench } from "lucide-react";
import { memo, useMemo, useState } from "react";
import { Button, Spinner, ToolIcon } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { ChatItemActions } from "./chat-item-actions";
import { ImageGrid } from "./media-image";
import {
  countSteps,
  type IdeWorkStep,
  isStepFailed,
  isStepRunning,
  stepToolName,
  toolStepFilePath,
  toolStepLabel,
  workStepsSummary,
} from "./work-steps";

/** The number of latest steps that are visible while the block is collapsed. */
const FOLDED_STEPS = 3;
const MAX_IMAGES = 8;

const HEADER = "flex min-h-8 w-fit max-w-full items-center gap-2 rounded-sm text-ink-secondary";

interface IdeWorkStepsProps {
  readonly steps: readonly IdeWorkStep[];
  /** Whether the agent is at work on this block. */
  readonly isLive: boolean;
  readonly actions: ChatItemActions;
}

/** Consecutive steps of the agent's work. */
export const IdeWorkSteps = memo(function IdeWorkSteps({ steps, isLive, actions }: IdeWorkStepsProps) {
  const [isOpen, setOpen] = useState(false);
  const images = useMemo(() => [...new Set(steps.flatMap((step) => step.images ?? []))].slice(0, MAX_IMAGES), [steps]);
  const isRunning = steps.some(isStepRunning);
  const isWorking = isLive && isRunning;
  const earlier = isOpen ? 0 : Math.max(0, steps.length - FOLDED_STEPS);
  const summary = isRunning && !isLive ? countSteps(steps.length) : workStepsSummary(steps);
  const header = (
    <>
      {isWorking ? <Spinner className="size-3.5" /> : <Wrench className="size-3.5 text-ink-tertiary" />}
      <span className={classNames("truncate", isWorking && "shimmering")}>{summary}</span>
    </>
  );
  return (
    <section aria-label="Work" className="flex flex-col gap-1.5">
      {steps.length > FOLDED_STEPS ? (
        <button type="button" aria-expanded={isOpen} className={HEADER} onClick={() => setOpen(!isOpen)}>
          {header}
          <ChevronDown className={classNames("size-3 transition-transform", isOpen && "rotate-180")} />
        </button>
      ) : (
        <p className={HEADER}>{header}</p>
      )}
      <div className="ml-1.75 flex flex-col gap-1 border-l pl-3.5">
        {earlier > 0 && (
          <button
            type="button"
            className="min-h-8 w-fit rounded-xs text-accent-text text-sm"
            onClick={() => setOpen(true)}
          >
            {earlier} earlier {earlier === 1 ? "step" : "steps"}
          </button>
        )}
        {steps.slice(earlier).map((step, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: steps are identified by position
          <WorkStep key={earlier + index} step={step} isLive={isLive} onOpenFile={actions.onOpenFile} />
        ))}
      </div>
      {images.length > 0 && <ImageGrid sources={images} onOpen={actions.onOpen} />}
    </section>
  );
}, hasSameSteps);

/** Compares the steps by identity: each revision has a new list, but unchanged steps stay the same objects. */
function hasSameSteps(before: IdeWorkStepsProps, after: IdeWorkStepsProps): boolean {
  return (
    before.isLive === after.isLive &&
    before.actions === after.actions &&
    before.steps.length === after.steps.length &&
    before.steps.every((step, index) => step === after.steps[index])
  );
}

interface WorkStepProps {
  readonly step: IdeWorkStep;
  readonly isLive: boolean;
  readonly onOpenFile: ChatItemActions["onOpenFile"];
}

function WorkStep({ step, isLive, onOpenFile }: WorkStepProps) {
  const path = toolStepFilePath(step);
  const isFailed = isStepFailed(step);
  let colour = isFailed ? "text-danger" : "text-ink-tertiary";
  if (isLive && isStepRunning(step)) colour = "text-success";
  return (
    <div className="flex min-h-9 items-center gap-2.5">
      <ToolIcon name={stepToolName(step.name)} className={classNames("size-3.5", colour)} />
      <span className="min-w-0 flex-1">
        <span className={classNames("block truncate", isFailed && "text-danger")}>
          {toolStepLabel(step)}
          {isFailed && " · failed"}
        </span>
        {step.summary && <span className="fact block truncate text-ink-secondary">{step.summary}</span>}
      </span>
      {path && (
        <Button variant="plain" className="text-accent-text! text-sm" onClick={() => onOpenFile(path)}>
          Open
        </Button>
      )}
    </div>
  );
}
