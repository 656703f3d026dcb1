import { Play, Radio, Square } from "lucide-react";
import { type MouseEvent, useEffect, useRef } from "react";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import { toolCallLabel } from "@/lib/tools/tool-label";
import { Button, ToolIcon } from "@/ui";
import { classNames } from "@/ui/class-names";
import { portalWording } from "../activity/wording";
import { type Desktop, stepIdToSelect } from "../desktop/use-desktop";
import { ChunkedList } from "../parts/chunked-list";
import { groupSteps, iconToolName, type StepGroup } from "./step-groups";

/** The strip under the screen. Unlike the desktop, it follows the skin. */
export function StepBar({ desktop }: { readonly desktop: Desktop }) {
  const { thread, scene, state, dispatch } = desktop;
  const { autoplay } = state;
  const toggleReplay = () =>
    dispatch(autoplay ? { type: "stopReplay" } : { type: "select", stepId: thread.steps[0]?.id, autoplay: true });
  return (
    <div className="flex h-9 flex-none items-center gap-1 border-t px-1.5">
      {thread.steps.length >= 2 && (
        <Button
          variant="plain"
          icon={autoplay ? <Square className="size-3.5" /> : <Play className="size-3.5" />}
          aria-label={autoplay ? "Stop the replay" : "Replay the steps"}
          title={autoplay ? "Stop the replay" : "Replay: play every step from the start (← → to step)"}
          onClick={toggleReplay}
        >
          {autoplay ? "Stop" : "Replay"}
        </Button>
      )}
      <StepStrip desktop={desktop} />
      {scene.takenOver && (
        <Button
          icon={<Radio className="size-3.5" />}
          title="Hand the desktop back to the bot"
          onClick={() => dispatch({ type: "handBack" })}
        >
          Live
        </Button>
      )}
    </div>
  );
}

function StepStrip({ desktop: { thread, scene, dispatch } }: { readonly desktop: Desktop }) {
  const { steps } = thread;
  const strip = useRef<HTMLFieldSetElement>(null);
  const currentId = scene.current?.id;
  useEffect(() => {
    const button = currentId && strip.current?.querySelector<HTMLElement>("[aria-current=step]");
    if (!button || !strip.current) return;
    const left = button.offsetLeft + (button.offsetWidth - strip.current.clientWidth) / 2;
    strip.current.scrollTo({ left, behavior: prefersReducedMotion() ? "instant" : "smooth" });
  }, [currentId]);

  function selectClicked({ target }: MouseEvent) {
    const stepId = target instanceof Element ? target.closest("button")?.value : undefined;
    if (!stepId) return;
    const index = steps.findIndex(({ id }) => id === stepId);
    dispatch({ type: "select", stepId: stepIdToSelect(steps, index) });
  }

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: handles the clicks that bubble from the buttons
    <fieldset
      ref={strip}
      aria-label="Steps"
      className="relative flex h-full min-w-0 flex-1 items-center gap-0.5 overflow-x-auto px-1 contain-strict [scrollbar-width:none]"
      onClick={selectClicked}
    >
      <ChunkedList
        items={groupSteps(steps, scene.upTo.length - 1)}
        Row={StepButton}
        className="flex h-full flex-none items-center gap-0.5 contain-content [overflow-clip-margin:4px]"
      />
    </fieldset>
  );
}

function StepButton({ item: { last, count, isCurrent } }: { readonly item: StepGroup }) {
  const { tool } = last;
  const hasFailed = tool.ok === false;
  const title = portalWording(toolCallLabel(tool)) + (count > 1 ? ` · ${count} steps` : "");
  const idleLook = hasFailed ? "bg-danger-tint text-danger" : "text-ink-secondary hover:bg-raised";
  return (
    <button
      type="button"
      value={last.id}
      title={title}
      aria-label={hasFailed ? `${title}, failed` : title}
      aria-current={isCurrent ? "step" : undefined}
      className={classNames(
        "flex h-7 min-w-7 flex-none items-center justify-center gap-1 rounded-sm px-1.5 text-xs",
        isCurrent ? "bg-accent text-accent-ink" : idleLook,
      )}
    >
      <ToolIcon name={iconToolName(tool)} className="size-3.5" />
      {count > 1 && count}
    </button>
  );
}
