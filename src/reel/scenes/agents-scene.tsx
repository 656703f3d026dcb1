import { Check } from "lucide-react";
import { Chip, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { Caret, SceneFrame, SceneMascot, ThinkingDots, UserBubble } from "../scene-elements";
import { type ReelSceneProps, useTimeline, useTypedText } from "../timeline";

const TIMELINE = {
  length: 5400,
  beats: [
    { at: 0, name: "ask", cue: "listening" },
    { at: 700, name: "think", cue: "working" },
    { at: 2000, name: "reply", cue: "proud" },
  ],
} as const;

const REPLY =
  "The suite ran on this computer: 42 tests, all green. One warning: deploy.sh uses a deprecated flag. Want me to fix that?";

/** A bot answers a question by running a command. */
export function AgentsScene(props: ReelSceneProps) {
  const { still, isAt } = useTimeline(TIMELINE, props);
  const isReplying = isAt("reply");
  const reply = useTypedText(REPLY, isReplying, still, 2, 50);
  const isComplete = reply.length === REPLY.length;

  function mascotState() {
    if (isAt("ask")) return "listening";
    if (isAt("think")) return "working";
    return isComplete ? "proud" : "writing";
  }

  return (
    <SceneFrame label={props.label} still={still} minWidth={440}>
      <div className="grid h-full place-items-center px-4">
        <div
          className={classNames(
            "flex h-52 w-full max-w-105 flex-col gap-4 transition-[translate] duration-500",
            isReplying ? "-translate-y-6" : "translate-y-4",
          )}
        >
          <div className="flex items-end justify-end gap-2 pl-11 text-lg">
            <UserBubble>Can you check whether the deploy script still passes its tests?</UserBubble>
            <span className="grid size-8 flex-none place-items-center rounded-full bg-raised font-medium text-2xs text-ink-secondary">
              You
            </span>
          </div>
          <div className="flex items-start gap-2.5">
            <SceneMascot state={mascotState()} size={34} still={still} />
            {isAt("think") && <ThinkingDots />}
            {isReplying && (
              <div className="reel-rise min-w-0 flex-1 rounded-xl border bg-card p-3 shadow-sm">
                <CommandChip passed={isComplete} />
                <p className="mt-2 min-h-18 text-lg">
                  {reply}
                  {!isComplete && <Caret />}
                </p>
              </div>
            )}
          </div>
        </div>
      </div>
      <div className="absolute inset-x-0 bottom-0 h-12 bg-linear-to-t from-app to-transparent" />
    </SceneFrame>
  );
}

function CommandChip({ passed }: { readonly passed: boolean }) {
  return (
    <Chip
      outlined
      icon={passed ? <Check className="reel-spot-in size-3.5 text-success" /> : <Spinner className="size-3.5" />}
      className={classNames("transition-colors duration-500", passed && "border-success")}
    >
      <code className="font-mono text-ink text-xs">pnpm test</code>
      <span className={passed ? "text-success" : undefined}>{passed ? "passed" : "running…"}</span>
    </Chip>
  );
}
