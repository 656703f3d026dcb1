import { lastSegment } from "@shared/values/last-segment";
import { currentActivityLabel } from "@/lib/tools/current-activity";
import { toolCallLabel } from "@/lib/tools/tool-label";
import { type FileOp, fileOpsOfStep, isProduced } from "../activity/file-ops";
import { isHtmlPath } from "../activity/file-tables";
import { appForToolCall, type ByApp, PORTAL_APPS, type PortalApp } from "../activity/portal-app";
import type { Step, Timeline } from "../activity/timeline";
import { portalWording } from "../activity/wording";
import type { DesktopState } from "./desktop-state";

/** What the desktop renders, derived from a turn's steps and the user's changes. */
export interface Scene extends Timeline {
  readonly current?: Step;
  readonly currentApp?: PortalApp;
  readonly following: boolean;
  /** Whether the bot is working and the desktop follows it. */
  readonly live: boolean;
  readonly takenOver: boolean;
  readonly activity: string;
  /** The apps with a visible window, from the bottom of the stack to the top. */
  readonly visibleApps: readonly PortalApp[];
  readonly frontApp?: PortalApp;
  readonly minimizedApps: readonly PortalApp[];
  /** The path that the file manager highlights. */
  readonly selectedPath?: string;
  readonly editorFile?: FileOp;
  readonly htmlFile?: FileOp;
}

const DELIVERABLE = /\.(?:pdf|png|jpe?g|gif|webp|svg|html?|md|[ct]sv|xlsx|pptx|docx)$/i;

export function sceneOf(timeline: Timeline, state: DesktopState, busy: boolean): Scene {
  const { upTo, recents, latest } = timeline;
  const { openedFile, openedPage, focused } = state;
  const current = upTo.at(-1);
  const following = !current || current.id !== state.selectedStepId;
  const live = busy && following;
  // This must not depend on `focused`: the first click into the result focuses its window and would replace the result.
  const deliverable =
    !busy && following && !openedFile ? recents.find((op) => isProduced(op) && DELIVERABLE.test(op.path)) : undefined;
  const defaultPath = deliverable?.path ?? (current && fileOpsOfStep(current)[0]?.path);
  const recentAt = (path: string | undefined) => recents.find((op) => op.path === path);
  const openedEntry = (path: string) => recentAt(path) ?? placeholderEntry(path);
  // Once the user has focused a window, the browser returns to the page that the bot served or visited.
  const showsResultPage = deliverable && isHtmlPath(deliverable.path) && !(focused && hasOwnPage(timeline));

  const isStillMarked = (marks: ByApp<string | null>, app: PortalApp) => marks[app] === (latest[app]?.id ?? null);
  const isOpen = (app: PortalApp) => !isStillMarked(state.closed, app);
  const order = stackingOrder(timeline, state, deliverable);
  const visibleApps = order.filter((app) => isOpen(app) && !isStillMarked(state.minimized, app));
  return {
    ...timeline,
    current,
    currentApp: current && appForToolCall(current.tool),
    following,
    live,
    takenOver: !following || !!(focused ?? openedFile ?? openedPage),
    activity: portalWording(
      live ? currentActivityLabel(current) : current?.tool.spoken ? toolCallLabel(current.tool) : "",
    ),
    visibleApps,
    frontApp: visibleApps.at(-1),
    minimizedApps: PORTAL_APPS.filter((app) => isOpen(app) && isStillMarked(state.minimized, app)),
    selectedPath: openedFile ?? defaultPath ?? recents[0]?.path,
    editorFile: openedFile
      ? openedEntry(openedFile)
      : (recentAt(defaultPath) ?? recents.find(({ content }) => content !== undefined)),
    htmlFile: openedPage ? openedEntry(openedPage) : showsResultPage ? deliverable : undefined,
  };
}

function stackingOrder(timeline: Timeline, state: DesktopState, deliverable: FileOp | undefined): PortalApp[] {
  const order = [...timeline.usedApps];
  const hasFiles = timeline.recents.length > 0 || state.userApps.includes("files");
  if (hasFiles && !order.includes("files")) order.unshift("files");
  if (timeline.servedPage && !order.includes("browser")) order.unshift("browser");
  const raised: (PortalApp | undefined)[] = [
    ...state.userApps.filter((app) => !order.includes(app)),
    deliverable && appForDeliverable(deliverable.path, timeline.screenshot),
    state.openedFile ? "editor" : undefined,
  ];
  const apps = raised.reduce(withOnTop, order);
  // Focusing an app does not show its window at a step before the app's first use.
  return state.focused && apps.includes(state.focused) ? withOnTop(apps, state.focused) : apps;
}

function withOnTop(apps: PortalApp[], top: PortalApp | undefined): PortalApp[] {
  return top ? [...apps.filter((app) => app !== top), top] : apps;
}

function appForDeliverable(path: string, screenshot: string | undefined): PortalApp {
  return isHtmlPath(path) || (screenshot && lastSegment(screenshot) === lastSegment(path)) ? "browser" : "editor";
}

function hasOwnPage({ servedPage, browserUrl }: Timeline): boolean {
  return !!(servedPage ?? browserUrl);
}

function placeholderEntry(path: string): FileOp {
  return { path, verb: "Read", stepId: `open:${path}`, writing: false };
}
