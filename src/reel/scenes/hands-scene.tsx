import { Check, Hand, Monitor, MonitorUp } from "lucide-react";
import type { ReactNode } from "react";
import { isNativeIos } from "@/lib/bridge/bridge";
import { Chip, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { MockWindow, Picture, Pointer, SceneFrame, SceneMascot, UserBubble } from "../scene-elements";
import { type ReelSceneProps, type TimelinePosition, useTimeline } from "../timeline";

const TIMELINE = {
  length: 6400,
  beats: [
    { at: 0, name: "chat", cue: "listening" },
    { at: 500, name: "panel", cue: "loading" },
    { at: 1600, name: "awake", cue: "working" },
    { at: 2500, name: "moving" },
    { at: 3500, name: "clicked" },
    { at: 4300, name: "done", cue: "proud" },
    { at: 5000, name: "reply" },
  ],
} as const;

type Position = TimelinePosition<(typeof TIMELINE)["beats"][number]["name"]>;

/** A bot books an appointment in the browser of its own computer. */
export function HandsScene(props: ReelSceneProps) {
  const position = useTimeline(TIMELINE, props);
  return (
    <SceneFrame label={props.label} still={position.still} minWidth={640}>
      <div className="grid h-full p-5">
        <MockWindow className="flex">
          <Chat {...position} />
          <ComputerPanel {...position} />
        </MockWindow>
      </div>
    </SceneFrame>
  );
}

function Chat({ still, hasReached }: Position) {
  function headerMascotState() {
    if (hasReached("reply")) return "proud";
    return hasReached("awake") && !hasReached("done") ? "working" : "happy";
  }
  return (
    <div className="flex min-w-0 flex-1 flex-col">
      <div className="flex h-9 items-center gap-2 border-b px-3 font-medium">
        <SceneMascot state={headerMascotState()} size={18} still={still} />
        Nibb
        <Monitor
          className={classNames(
            "ml-auto size-4 transition-colors duration-500",
            hasReached("panel") ? "text-accent-text" : "text-ink-secondary",
          )}
        />
      </div>
      <div className="flex flex-1 flex-col gap-3 p-3">
        <div className="ml-auto pl-4 text-sm">
          <UserBubble>Book the 3 pm slot on the clinic’s site.</UserBubble>
        </div>
        {hasReached("awake") && (
          <div className="reel-rise flex items-start gap-2">
            <SceneMascot state={hasReached("done") ? "proud" : "working"} size={22} still={still} />
            <div className="grid min-w-0 gap-2">
              <ActionChip isDone={hasReached("done")}>{actionText(hasReached)}</ActionChip>
              {hasReached("reply") && (
                <p className="reel-rise rounded-xl bg-raised px-3 py-2 text-sm">Booked. 3:00 pm, confirmation #4821.</p>
              )}
            </div>
          </div>
        )}
      </div>
      <div className="m-3 rounded-lg border px-3 py-1.5 text-ink-secondary text-sm">Message Nibb</div>
    </div>
  );
}

function actionText(hasReached: Position["hasReached"]): string {
  if (hasReached("done")) return "clicked Book";
  return hasReached("clicked") ? "clicking Book…" : "using the computer";
}

function ActionChip({ isDone, children }: { readonly isDone: boolean; readonly children: ReactNode }) {
  return (
    <Chip
      outlined
      icon={isDone ? <Check className="reel-spot-in size-3.5" /> : <Spinner className="size-3.5" />}
      className={classNames("w-fit transition-colors duration-500", isDone && "border-success text-success")}
    >
      {children}
    </Chip>
  );
}

function ComputerPanel(position: Position) {
  const { hasReached } = position;
  const isAwake = hasReached("awake");
  const tabs = ["Computer", ...(isNativeIos() ? [] : ["Android"]), "Browser", "Routines"];
  return (
    <div
      className={classNames(
        "flex w-[58%] flex-none flex-col justify-center gap-2.5 border-l bg-panel p-3 transition-[translate,opacity] duration-500",
        !hasReached("panel") && "translate-x-7 opacity-0",
      )}
    >
      <div className="grid auto-cols-fr grid-flow-col gap-0.5 rounded-sm bg-inset p-0.5 text-center text-xs">
        {tabs.map((tab, index) => (
          <span
            key={tab}
            className={classNames("rounded-xs py-1", index === 0 ? "bg-raised-hover" : "text-ink-secondary")}
          >
            {tab}
          </span>
        ))}
      </div>
      <div className="relative aspect-8/5 overflow-hidden rounded-md bg-black">
        {!isAwake && (
          <span className="absolute inset-0 flex items-center justify-center gap-2 text-white text-xs">
            <Spinner className="size-3.5 text-white" />
            Connecting to the screen…
          </span>
        )}
        <Picture
          minWidth={334}
          className={classNames("h-full transition-opacity duration-700", isAwake ? "opacity-100" : "opacity-0")}
        >
          <Desktop {...position} />
        </Picture>
      </div>
      <div className="flex flex-wrap items-center justify-end gap-1.5 whitespace-nowrap text-2xs text-ink-secondary">
        <span className={classNames("size-1.5 rounded-full", isAwake ? "bg-success" : "animate-breathe bg-warning")} />
        <span className="mr-auto">{isAwake ? "Cloud screen connected" : "Starting…"}</span>
        <span className="flex gap-1.5">
          <span className="flex items-center gap-1 rounded-sm bg-raised p-1">
            <MonitorUp className="size-3" />
            Open live desktop
          </span>
          <span className="flex items-center gap-1 rounded-sm bg-raised p-1">
            <Hand className="size-3" />
            Take control
          </span>
        </span>
      </div>
    </div>
  );
}

/** The position of the pointer's tip, relative to the screen. */
const POINTER_AT_REST = { left: "80%", top: "74%" };
const POINTER_ON_BOOK = { left: "15.5%", top: "44%" };

function Desktop({ hasReached }: Position) {
  const isBooked = hasReached("done");
  const isPressed = hasReached("clicked") && !isBooked;
  return (
    <div data-skin="daylight" className="relative h-full bg-(image:--portal-wallpaper) text-2xs text-ink">
      <div className="flex h-4 justify-between bg-(--portal-menu-bar) px-2 text-white leading-4">
        <span>Ubuntu</span>
        <span>14:58</span>
      </div>
      <div className="absolute inset-x-3 top-5.5 h-39 overflow-hidden rounded-sm bg-card shadow-md">
        <div className="border-b bg-panel p-0.5">
          <span className="mx-auto block w-fit rounded-xs bg-card px-6 text-ink-secondary">clinic.example/book</span>
        </div>
        <p className="absolute top-5 left-2.5 font-semibold">Book an appointment</p>
        <div className="absolute top-9 left-2.5 flex gap-1.5">
          {["2:30 pm", "3:00 pm", "3:30 pm"].map((time, index) => (
            <span
              key={time}
              className={classNames(
                "rounded-xs border px-1.5",
                index === 1 && "border-accent bg-accent-tint text-accent-text",
              )}
            >
              {time}
            </span>
          ))}
        </div>
        <div className="absolute inset-x-2.5 bottom-2.5 h-15 rounded-xs bg-(image:--portal-page-art)" />
      </div>
      <span
        className={classNames(
          "absolute top-19.5 left-5.5 rounded-xs px-2 py-0.5 font-medium transition duration-200",
          isBooked ? "bg-success text-success-ink" : "bg-accent text-accent-ink",
          isPressed && "scale-95",
        )}
      >
        {isBooked ? "Booked ✓" : "Book"}
      </span>
      <div className="absolute inset-x-0 bottom-1.5 mx-auto flex w-fit gap-1.5 rounded-md bg-(--portal-dock) p-1">
        {["files", "browser", "editor", "terminal"].map((tile) => (
          <span key={tile} className="size-3.5 rounded-xs" style={{ background: `var(--portal-tile-${tile})` }} />
        ))}
      </div>
      <span
        className="absolute transition-[left,top] duration-900 ease-in-out"
        style={hasReached("moving") ? POINTER_ON_BOOK : POINTER_AT_REST}
      >
        {isPressed && <span className="reel-ripple absolute size-1 -translate-1/2 rounded-full" />}
        <Pointer />
      </span>
    </div>
  );
}
