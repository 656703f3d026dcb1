import { type Dispatch, useEffect, useMemo, useReducer } from "react";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import type { AvatarBot } from "@/mascot/bot-avatar";
import type { FileOp } from "../activity/file-ops";
import type { PortalApp } from "../activity/portal-app";
import { type DesktopFolder, desktopFilesOf, desktopFoldersOf, type Step, timelineOf } from "../activity/timeline";
import { type DesktopAction, type DesktopState, initialDesktopState, reduceDesktop } from "./desktop-state";
import { FULL_RECT, type VirtualScreen, type WindowRect, windowRect } from "./geometry";
import { type Scene, sceneOf } from "./scene";
import { readLayout, writeLayout } from "./stored-layout";

const MINIMIZE_MS = 420;
const REPLAY_STEP_MS = 950;

/** The data of a thread that the desktop needs. It does not change while a reply streams. */
export interface PortalThread extends WorkspaceOwner {
  readonly bot: AvatarBot;
  readonly busy: boolean;
  /** Whether the turn goes on only after the user has answered a request in the chat. */
  readonly isWaiting: boolean;
  /** Whether the request is for approval. Until the user has decided, the bot takes no messages. */
  readonly needsApproval: boolean;
  /** The mascot's expression while the desktop is not live. */
  readonly restingExpression: string;
  /** `history` contains the steps of every turn, `steps` those of the current one. */
  readonly history: readonly Step[];
  readonly steps: readonly Step[];
  /** The bot's last text in a finished turn. */
  readonly reply?: string;
}

export interface Desktop {
  readonly thread: PortalThread;
  readonly state: DesktopState;
  readonly dispatch: Dispatch<DesktopAction>;
  readonly scene: Scene;
  readonly screen: VirtualScreen;
  readonly files: readonly FileOp[];
  readonly folders: readonly DesktopFolder[];
  readonly rectOf: (app: PortalApp) => WindowRect;
  readonly close: (app: PortalApp) => void;
}

export function useDesktop(thread: PortalThread, screen: VirtualScreen): Desktop {
  const { botId, history, steps, busy } = thread;
  const turnId = steps[0]?.id;
  const [state, dispatch] = useReducer(reduceDesktop, botId, (id) => initialDesktopState(readLayout(id), turnId));
  if (state.turnId !== turnId) dispatch({ type: "newTurn", turnId });

  const selected = state.selectedStepId ? steps.findIndex(({ id }) => id === state.selectedStepId) : -1;
  const timeline = useMemo(() => timelineOf(selected < 0 ? steps : steps.slice(0, selected + 1)), [steps, selected]);
  const files = useMemo(() => desktopFilesOf(history, timeline.recents), [history, timeline]);
  const folders = useMemo(() => desktopFoldersOf(files), [files]);
  const latestStepId = (app: PortalApp) => timeline.latest[app]?.id ?? null;

  const { offsets, maximized, minimized, closed, userApps, leaving, autoplay } = state;
  useEffect(() => {
    writeLayout(botId, { offsets, maximized, minimized, closed, userApps });
  }, [botId, offsets, maximized, minimized, closed, userApps]);

  const leavingStepId = leaving ? latestStepId(leaving) : null;
  useEffect(() => {
    if (!leaving) return undefined;
    const minimize = () => dispatch({ type: "minimize", app: leaving, stepId: leavingStepId });
    const timer = setTimeout(minimize, prefersReducedMotion() ? 0 : MINIMIZE_MS);
    return () => clearTimeout(timer);
  }, [leaving, leavingStepId]);

  const nextStepId = selected < 0 ? undefined : stepIdToSelect(steps, selected + 1);
  useEffect(() => {
    if (!autoplay) return undefined;
    const timer = setTimeout(() => dispatch({ type: "replayNext", stepId: nextStepId }), REPLAY_STEP_MS);
    return () => clearTimeout(timer);
  }, [autoplay, nextStepId]);

  return {
    thread,
    state,
    dispatch,
    scene: sceneOf(timeline, state, busy),
    screen,
    files,
    folders,
    rectOf: (app) => (maximized === app ? FULL_RECT : windowRect(app, screen, offsets[app], state.fits[app])),
    close: (app) => dispatch({ type: "close", app, stepId: latestStepId(app) }),
  };
}

/** Returns the id of the step, or undefined for the last one: while none is selected, the desktop follows the bot. */
export function stepIdToSelect(steps: readonly Step[], index: number): string | undefined {
  return index < steps.length - 1 ? steps[index]?.id : undefined;
}
