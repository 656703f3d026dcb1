import type { ActivityMessage, ChatMessage } from "@/lib/records/message";
import type { ServedPage } from "@/lib/workspace/preview-target";
import { parseBrowserCommands } from "./browser-commands";
import { type FileOp, fileOpsOfStep, isProduced, workspacePath } from "./file-ops";
import { ZORAVAR_FOLDERS, type ZoravarFolder, zoravarFolderOf } from "./file-tables";
import { appForToolCall, type ByApp, type PortalApp } from "./portal-app";

export type Step = ActivityMessage;

/** The state of a turn after one of its steps. */
export interface Timeline {
  readonly upTo: readonly Step[];
  readonly latest: ByApp<Step>;
  /** The apps that had a step, in the order of their last use, the latest last. */
  readonly usedApps: readonly PortalApp[];
  readonly terminalSteps: readonly Step[];
  /** The latest operation on each file, sorted by the file's first operation, newest first. */
  readonly recents: readonly FileOp[];
  readonly servedPage?: ServedPage;
  /** The last address that a browser command has opened, and the last screenshot since. */
  readonly browserUrl?: string;
  readonly screenshot?: string;
}

export interface DesktopFolder {
  readonly name: ZoravarFolder;
  readonly files: readonly FileOp[];
}

export function isStep(message: ChatMessage): message is Step {
  return message.kind === "activity" && !message.comm && !message.threadRef;
}

export function timelineOf(upTo: readonly Step[]): Timeline {
  const latest: Partial<Record<PortalApp, Step>> = {};
  const usedApps = new Set<PortalApp>();
  const terminalSteps: Step[] = [];
  let servedPage: ServedPage | undefined;
  let browserUrl: string | undefined;
  let screenshot: string | undefined;
  for (const step of upTo) {
    const app = appForToolCall(step.tool);
    if (!app) continue;
    latest[app] = step;
    usedApps.delete(app);
    usedApps.add(app);
    if (app === "terminal") terminalSteps.push(step);
    if (step.tool.preview) servedPage = { ...step.tool.preview, command: step.tool.input };
    for (const { url, path } of (app === "browser" && parseBrowserCommands(step.tool)) || []) {
      if (url && url !== browserUrl) {
        browserUrl = url;
        screenshot = undefined;
      }
      if (path && step.tool.ok) screenshot = workspacePath(path);
    }
  }
  const recents = recentFileOps(upTo);
  return { upTo, latest, usedApps: [...usedApps], terminalSteps, recents, servedPage, browserUrl, screenshot };
}

/**
 * All files that the thread's steps produced, sorted like `recents`. A file that this turn changed is listed with the
 * turn's latest operation.
 */
export function desktopFilesOf(history: readonly Step[], recents: readonly FileOp[]): FileOp[] {
  const files = new Map<string, FileOp>();
  for (const step of history) {
    for (const op of fileOpsOfStep(step)) if (isProduced(op) && hasTakenEffect(step, op)) files.set(op.path, op);
  }
  for (const op of recents) if (files.has(op.path)) files.set(op.path, op);
  return [...files.values()].reverse();
}

export function desktopFoldersOf(files: readonly FileOp[]): DesktopFolder[] {
  const folders = new Map<ZoravarFolder, FileOp[]>(ZORAVAR_FOLDERS.map((name) => [name, []]));
  for (const file of files) folders.get(zoravarFolderOf(file.path))?.push(file);
  return Array.from(folders, ([name, files]) => ({ name, files })).filter(({ files }) => files.length > 0);
}

function recentFileOps(steps: readonly Step[]): FileOp[] {
  const files = new Map<string, FileOp>();
  for (const step of steps) {
    for (const op of fileOpsOfStep(step)) {
      if (!hasTakenEffect(step, op)) continue;
      const earlier = op.content === undefined ? files.get(op.path)?.content : undefined;
      files.set(op.path, earlier === undefined ? op : { ...op, content: earlier });
    }
  }
  return [...files.values()].reverse();
}

/**
 * Whether the operation took place. A failed or denied write leaves no file, but a command can create one and fail
 * afterwards.
 */
function hasTakenEffect({ tool }: Step, { verb }: FileOp): boolean {
  return tool.ok !== false || verb === "Created";
}
