import { Zap } from "lucide-react";
import type { MascotState } from "@/mascot/states";
import { classNames } from "@/ui/class-names";
import { GlowingMascot, MockWindow, Pointer, SceneFrame, SceneMascot, ToolRunChip } from "../scene-elements";
import { type ReelSceneProps, type TimelinePosition, useTimeline } from "../timeline";

const TIMELINE = {
  length: 6200,
  beats: [
    { at: 0, name: "grid", cue: "drowsy" },
    { at: 500, name: "pointer" },
    { at: 1100, name: "dropped" },
    { at: 2200, name: "firing", cue: "working" },
    { at: 3300, name: "done", cue: "proud" },
    { at: 4000, name: "hook", cue: "alerting" },
    { at: 5200, name: "hookDone", cue: "happy" },
  ],
} as const;

type Position = TimelinePosition<(typeof TIMELINE)["beats"][number]["name"]>;

const DAYS = ["Mon", "Tue", "Wed", "Thu", "Fri"];
const FIRST_DATE = 14;
const HOURS = [8, 9, 10, 11];

/** A bot runs without its user: first on a schedule, then triggered by a webhook. */
export function AutomationsScene(props: ReelSceneProps) {
  const position = useTimeline(TIMELINE, props);
  const { still, isAt, hasReached } = position;
  const isRunning = isAt("firing") || isAt("hook");
  return (
    <SceneFrame label={props.label} still={still} minWidth={620}>
      <div className="flex h-full flex-col px-5 pt-4 pb-5">
        <MockWindow className="flex-none">
          <Calendar {...position} />
        </MockWindow>
        <div className="flex flex-1 items-center justify-between">
          <div className="grid gap-3">
            <GlowingMascot active={isRunning} state={mascotState(position)} size={40} still={still} />
            <p className={classNames("flex h-5 items-center gap-1 text-xs", !hasReached("hook") && "invisible")}>
              <span className="font-mono">
                <b className="font-semibold">POST</b> …/hooks/wh_7f3a
              </span>
              <Zap
                className={classNames(
                  "size-3.5 fill-current text-warning transition-opacity duration-300",
                  isAt("hook") && "reel-bolt",
                  hasReached("hookDone") && "opacity-0",
                )}
              />
            </p>
          </div>
          <div className="flex h-28 flex-col gap-2">
            {hasReached("firing") && <ToolRunChip name="Weekly report" tone="accent" running={!hasReached("done")} />}
            {hasReached("hook") && <ToolRunChip name="Webhook task" tone="warning" running={!hasReached("hookDone")} />}
          </div>
        </div>
      </div>
      {(isAt("pointer") || isAt("dropped")) && (
        <Pointer
          className={classNames(
            "top-24 left-23 transition duration-700",
            isAt("dropped") && "translate-x-6 -translate-y-8 opacity-0",
          )}
        />
      )}
    </SceneFrame>
  );
}

function mascotState({ hasReached }: Position): MascotState {
  if (hasReached("hookDone")) return "happy";
  if (hasReached("hook")) return "alerting";
  if (hasReached("done")) return "proud";
  return hasReached("firing") ? "working" : "drowsy";
}

function Calendar({ still, isAt, hasReached }: Position) {
  const isRunning = isAt("firing") || isAt("hook");
  return (
    <div className="grid grid-cols-[34px_repeat(5,minmax(0,1fr))] text-2xs">
      <span className="h-9 border-b" />
      {DAYS.map((day, index) => (
        <span
          key={day}
          className={classNames(
            "flex items-center justify-center gap-1.5 border-b border-l text-ink-secondary",
            index === 0 && "bg-accent-tint text-accent-text",
          )}
        >
          {day}
          <span
            className={classNames(
              "grid size-5 place-items-center rounded-full font-semibold",
              index === 0 ? "bg-accent text-accent-ink" : "text-ink",
            )}
          >
            {FIRST_DATE + index}
          </span>
        </span>
      ))}
      <div className="relative col-span-full grid grid-cols-subgrid">
        {HOURS.map((hour) => (
          <div key={hour} className="col-span-full grid h-9.5 grid-cols-subgrid not-first:border-t">
            <span className="whitespace-nowrap pr-1 text-right text-ink-secondary">{hour} AM</span>
            {DAYS.map((day, index) => (
              <span key={day} className={classNames("border-l", index === 0 && "bg-accent-tint")} />
            ))}
          </div>
        ))}
        <div className="absolute top-9.5 left-8.5 h-9.5 w-[calc((100%-34px)/5)] p-0.5">
          {isAt("pointer") && <div className="h-full rounded-sm border border-accent border-dashed" />}
          {hasReached("dropped") && (
            <div className="reel-drop h-full">
              <div
                className={classNames(
                  "flex h-full items-center gap-1 rounded-sm border border-accent bg-card px-1 leading-3",
                  isRunning && "reel-ripple",
                )}
              >
                <SceneMascot state={isRunning ? "working" : "idle"} size={16} still={still} />
                <span className="min-w-0">
                  <span className="block truncate font-semibold">Weekly report</span>
                  <span className="block truncate text-ink-secondary">9:00 · weekly</span>
                </span>
              </div>
            </div>
          )}
        </div>
        <div
          className={classNames(
            "absolute top-1.5 right-0 left-8.5 h-px bg-danger transition-[translate] duration-1100",
            hasReached("firing") && "translate-y-8",
          )}
        >
          <span className="absolute -top-0.75 -left-0.75 size-1.75 rounded-full bg-danger" />
        </div>
      </div>
    </div>
  );
}
