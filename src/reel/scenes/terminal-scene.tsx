import { Lock } from "lucide-react";
import type { ReactNode } from "react";
import type { MascotState } from "@/mascot/states";
import { classNames } from "@/ui/class-names";
import { SceneFrame, SceneMascot } from "../scene-elements";
import { type ReelSceneProps, type TimelinePosition, useTimeline, useTypedText } from "../timeline";

const TIMELINE = {
  length: 6400,
  beats: [
    { at: 0, name: "start", cue: "loading" },
    { at: 300, name: "command" },
    { at: 1150, name: "welcome" },
    { at: 1350, name: "introduction" },
    { at: 1800, name: "choice", cue: "working" },
    { at: 2900, name: "connection" },
    { at: 3150, name: "model" },
    { at: 3700, name: "ready" },
    { at: 4200, name: "browser", cue: "happy" },
  ],
} as const;

type Beat = (typeof TIMELINE)["beats"][number]["name"];

type TerminalLine =
  | { readonly kind: "command"; readonly text: string }
  | { readonly kind: "output"; readonly text: string; readonly tone: "ink" | "dim" | "success" }
  | { readonly kind: "choice"; readonly label: string; readonly options: readonly string[]; readonly chosen: number }
  | { readonly kind: "answer"; readonly label: string; readonly value: string };

const PORT = 8799;

/** The lines of the terminal. Each appears at its beat and stays until the beat `until`, if any. */
const TERMINAL_SCRIPT: readonly { readonly beat: Beat; readonly until?: Beat; readonly line: TerminalLine }[] = [
  { beat: "command", line: { kind: "command", text: "npx opennibbbot" } },
  { beat: "welcome", line: { kind: "output", tone: "ink", text: "Welcome to Orvane Zoravar" } },
  {
    beat: "introduction",
    line: { kind: "output", tone: "dim", text: "Let's connect your AI. Choose a provider, then a model." },
  },
  {
    beat: "choice",
    until: "connection",
    line: {
      kind: "choice",
      label: "Choose your AI connection",
      options: ["Claude Code", "ChatGPT / Codex", "API key"],
      chosen: 0,
    },
  },
  { beat: "connection", line: { kind: "answer", label: "Choose your AI connection", value: "Claude Code" } },
  { beat: "model", line: { kind: "answer", label: "Choose your model", value: "claude-sonnet" } },
  { beat: "ready", line: { kind: "output", tone: "success", text: `Workspace ready → http://127.0.0.1:${PORT}` } },
];

const OUTPUT_TONES = { ink: "font-semibold text-white", dim: "text-white/45", success: "text-success" };

/** The app is set up on a command line, and then its first screen opens in a browser. */
export function TerminalScene(props: ReelSceneProps) {
  const { still, hasReached } = useTimeline(TIMELINE, props);
  const isBrowserOpen = hasReached("browser");

  function mascotState(): MascotState {
    if (isBrowserOpen) return "happy";
    return hasReached("choice") ? "working" : "loading";
  }

  return (
    <SceneFrame label={props.label} still={still} minWidth={580}>
      <div data-skin="midnight" className="grid h-full place-items-center text-ink">
        <div
          className={classNames(
            "col-start-1 row-start-1 w-120 transition duration-700",
            isBrowserOpen && "-translate-y-14 scale-97 opacity-50",
          )}
        >
          <Terminal still={still} hasReached={hasReached} />
        </div>
        <div
          className={classNames(
            "col-start-1 relative z-1 row-start-1 mt-10 w-112 transition duration-700",
            !isBrowserOpen && "translate-y-60 scale-96 opacity-0",
          )}
        >
          <BrowserWindow still={still} />
        </div>
      </div>
      <div className="absolute right-4 bottom-4">
        <SceneMascot state={mascotState()} size={36} still={still} />
      </div>
    </SceneFrame>
  );
}

function Terminal({ still, hasReached }: Pick<TimelinePosition<Beat>, "still" | "hasReached">) {
  return (
    <div className="reel-rise h-58 overflow-hidden rounded-lg border bg-app font-mono text-xs shadow-md">
      <div className="relative flex h-7 items-center gap-1.5 border-b px-3 text-ink-secondary">
        {["close", "minimize", "zoom"].map((light) => (
          <span key={light} className="size-2.5 rounded-full" style={{ background: `var(--portal-light-${light})` }} />
        ))}
        <span className="absolute inset-x-0 text-center">zsh</span>
      </div>
      <div className="grid gap-1.5 p-3">
        {TERMINAL_SCRIPT.map(
          ({ beat, until, line }) =>
            hasReached(beat) &&
            !(until && hasReached(until)) && (
              <div key={beat} className={line.kind === "command" ? undefined : "reel-rise"}>
                <TerminalLineContent line={line} still={still} />
              </div>
            ),
        )}
      </div>
    </div>
  );
}

function TerminalLineContent({ line, still }: { readonly line: TerminalLine; readonly still: boolean }): ReactNode {
  switch (line.kind) {
    case "command":
      return <CommandLine text={line.text} still={still} />;
    case "output":
      return <span className={OUTPUT_TONES[line.tone]}>{line.text}</span>;
    case "choice":
      return (
        <>
          <span className="text-accent-text">◆</span> {line.label}
          {line.options.map((option, index) => (
            <span
              key={option}
              className={classNames("block pl-4", index === line.chosen ? "text-white" : "text-white/40")}
            >
              {index === line.chosen ? <span className="text-accent-text">●</span> : "○"} {option}
            </span>
          ))}
        </>
      );
    case "answer":
      return (
        <>
          <span className="text-success">◇</span> <span className="text-white/60">{line.label}</span>{" "}
          <span className="text-white/30">·</span> {line.value}
        </>
      );
  }
}

function CommandLine({ text, still }: { readonly text: string; readonly still: boolean }) {
  const typed = useTypedText(text, true, still, 1, 70);
  return (
    <>
      <span className="text-success">$</span> {typed}
      {typed.length < text.length && <span className="inline-block h-3 w-1.5 translate-y-0.5 bg-ink" />}
    </>
  );
}

/** A simplified picture of the app's first screen. */
function BrowserWindow({ still }: { readonly still: boolean }) {
  const bar = "block rounded-full bg-raised-hover";
  return (
    <div className="flex h-56 flex-col overflow-hidden rounded-lg border bg-panel text-2xs shadow-lg">
      <div className="flex items-center gap-2 px-2 pt-1.5 text-ink-secondary">
        <span className="flex items-center gap-1.5 rounded-t-sm bg-card px-2 py-1 text-ink">
          <SceneMascot state="happy" size={12} still />
          Orvane Zoravar
          <span className="text-ink-secondary">×</span>
        </span>
        +
      </div>
      <div className="flex items-center gap-2 border-b bg-card px-2 py-1 text-ink-secondary">
        <span>‹</span>
        <span>›</span>
        <span>↻</span>
        <span className="flex flex-1 items-center gap-1 rounded-full bg-inset px-2 py-0.5">
          <Lock className="size-2.5" />
          127.0.0.1:{PORT}
        </span>
        <span>⋮</span>
      </div>
      <div className="relative flex flex-1">
        <div className="flex w-26 flex-col gap-2 border-r p-2">
          <span className={classNames(bar, "h-3.5 w-full")} />
          <span className="text-ink-secondary">Bots</span>
          <span className="flex items-center gap-1.5">
            <SceneMascot state="happy" size={16} still />
            <span className="grid flex-1 gap-1">
              <span className={classNames(bar, "h-1 w-3/5")} />
              <span className={classNames(bar, "h-1 w-full")} />
            </span>
          </span>
          <span className="mt-auto flex items-center gap-1.5">
            <span className={classNames(bar, "size-3")} />
            <span className={classNames(bar, "h-1 w-1/2")} />
          </span>
        </div>
        <div className="flex-1 bg-app">
          <div className="flex items-center gap-1.5 border-b p-2">
            <SceneMascot state="happy" size={14} still />
            <span className={classNames(bar, "h-1 w-12")} />
          </div>
        </div>
        <div className="absolute inset-0 grid place-items-center bg-scrim">
          <div className="grid w-49 justify-items-center gap-1.5 rounded-lg bg-card p-2.5 shadow-md">
            <SceneMascot state="happy" size={24} still={still} />
            <span className="font-semibold text-xs">Welcome to Orvane Zoravar</span>
            <span className={classNames(bar, "h-1 w-3/5")} />
            <span className="w-full rounded-xs border px-1.5 py-0.5 text-ink-secondary">Your name</span>
            <span className="w-full rounded-xs border px-1.5 py-0.5 text-ink-secondary">you@example.com</span>
            <span className="w-full rounded-xs bg-accent py-0.5 text-center font-medium text-accent-ink">Continue</span>
          </div>
        </div>
      </div>
    </div>
  );
}
