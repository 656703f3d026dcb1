import { isDeepEqual } from "@shared/values/deep-equal";
import { isHtmlPath, type ZoravarFolder } from "../activity/file-tables";
import type { ByApp, PortalApp } from "../activity/portal-app";
import type { WindowFit, WindowOffset } from "./geometry";
import type { LiveLayout } from "./stored-layout";

export type EditorMode = "preview" | "code";

export type FilePlace = "recents" | "workspace" | ZoravarFolder;

/**
 * A request to show a folder in the file manager. Each request is a new object, so that a repeated one has an effect
 * too.
 */
export interface FolderJump {
  readonly place: FilePlace;
  readonly path?: string;
}

/** The user's changes to the desktop. Everything else is derived from the turn's steps. */
export interface DesktopState extends LiveLayout {
  /** The id of the turn's first step. */
  readonly turnId?: string;
  /** If missing, the desktop follows the latest step. */
  readonly selectedStepId?: string;
  readonly autoplay: boolean;
  /** How often the user has handed the desktop back to the bot. Each time, the user's page closes to show the bot's. */
  readonly handBacks: number;
  readonly focused?: PortalApp;
  /** The window that is being animated towards the dock. */
  readonly leaving?: PortalApp;
  readonly fits: ByApp<WindowFit>;
  readonly openedFile?: string;
  readonly openedPage?: string;
  readonly editorMode: EditorMode;
  readonly jump?: FolderJump;
}

export type DesktopAction =
  | { readonly type: "newTurn"; readonly turnId: string | undefined }
  | { readonly type: "select"; readonly stepId: string | undefined; readonly autoplay?: boolean }
  | { readonly type: "replayNext"; readonly stepId: string | undefined }
  | { readonly type: "stopReplay" | "handBack" | "clearFocus" | "clearOpenedPage" }
  | { readonly type: "open" | "focus" | "toggleMaximized" | "startMinimizing"; readonly app: PortalApp }
  | { readonly type: "close" | "minimize"; readonly app: PortalApp; readonly stepId: string | null }
  | { readonly type: "place"; readonly app: PortalApp; readonly offset: WindowOffset }
  | { readonly type: "fit"; readonly app: PortalApp; readonly fit: WindowFit | undefined }
  | { readonly type: "openFile"; readonly path: string }
  | { readonly type: "jump"; readonly jump: FolderJump }
  | { readonly type: "setEditorMode"; readonly mode: EditorMode };

const FOLLOWING = {
  selectedStepId: undefined,
  autoplay: false,
  focused: undefined,
  openedFile: undefined,
  openedPage: undefined,
} as const;

export function initialDesktopState(layout: LiveLayout, turnId: string | undefined): DesktopState {
  return { ...layout, turnId, autoplay: false, handBacks: 0, fits: {}, editorMode: "preview" };
}

export function reduceDesktop(state: DesktopState, action: DesktopAction): DesktopState {
  switch (action.type) {
    case "newTurn":
      return { ...state, ...FOLLOWING, turnId: action.turnId, userApps: [], closed: {}, maximized: null };
    case "select":
      // The window of the selected step comes to the front, even over what the user has clicked or opened.
      return {
        ...closeOpenedFiles(state),
        selectedStepId: action.stepId,
        autoplay: action.autoplay ?? false,
        focused: undefined,
      };
    case "replayNext": // keeps a file that the user has opened during the replay
      return { ...state, selectedStepId: action.stepId, autoplay: action.stepId !== undefined, focused: undefined };
    case "stopReplay":
      return { ...state, autoplay: false };
    case "handBack":
      return { ...state, ...FOLLOWING, handBacks: state.handBacks + 1 };
    case "clearFocus":
      return { ...state, focused: undefined };
    case "clearOpenedPage":
      return { ...state, openedPage: undefined };
    case "open":
      return openWindow(state, action.app);
    case "focus":
      return state.focused === action.app ? state : { ...state, focused: action.app };
    case "toggleMaximized":
      return { ...state, maximized: state.maximized === action.app ? null : action.app };
    case "startMinimizing":
      return state.leaving ? state : { ...state, leaving: action.app };
    case "minimize": {
      const minimized = { ...state.minimized, [action.app]: action.stepId };
      return { ...hideWindow(state, action.app), minimized, leaving: undefined };
    }
    case "close":
      return {
        ...hideWindow(state, action.app),
        closed: { ...state.closed, [action.app]: action.stepId },
        ...(action.app === "editor" && { openedFile: undefined }),
        ...(action.app === "files" && { jump: undefined }),
      };
    case "place":
      return { ...state, offsets: { ...state.offsets, [action.app]: action.offset } };
    case "fit":
      if (isDeepEqual(state.fits[action.app], action.fit)) return state;
      return { ...state, fits: { ...state.fits, [action.app]: action.fit } };
    case "openFile":
      if (isHtmlPath(action.path)) return openWindow({ ...state, openedPage: action.path }, "browser");
      return openWindow({ ...state, openedFile: action.path }, "editor");
    case "jump":
      return openWindow({ ...state, jump: action.jump }, "files");
    case "setEditorMode":
      return { ...state, editorMode: action.mode };
  }
}

function openWindow(state: DesktopState, app: PortalApp): DesktopState {
  return {
    ...state,
    minimized: omitApp(state.minimized, app),
    closed: omitApp(state.closed, app),
    userApps: state.userApps.includes(app) ? state.userApps : [...state.userApps, app],
    focused: app,
  };
}

/** Also removes the windows that showed the files: empty, they would still cover the bot's windows. */
function closeOpenedFiles(state: DesktopState): DesktopState {
  const { openedFile, openedPage, userApps } = state;
  if (!openedFile && !openedPage) return state;
  const showedFile = (app: PortalApp) => (app === "editor" && !!openedFile) || (app === "browser" && !!openedPage);
  return {
    ...state,
    openedFile: undefined,
    openedPage: undefined,
    userApps: userApps.filter((app) => !showedFile(app)),
  };
}

function hideWindow(state: DesktopState, app: PortalApp): DesktopState {
  return {
    ...state,
    focused: state.focused === app ? undefined : state.focused,
    maximized: state.maximized === app ? null : state.maximized,
  };
}

function omitApp<Value>(map: ByApp<Value>, app: PortalApp): ByApp<Value> {
  const { [app]: _removed, ...rest } = map;
  return app in map ? rest : map;
}
