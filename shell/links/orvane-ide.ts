import { execFile } from "node:child_process";
import { isAbsolute, resolve } from "node:path";
import { promisify } from "node:util";
import type { IdeOpenResult } from "@shared/bridge";
import { reasonOf } from "@shared/errors/reason";
import { isUuid, NEW_THREAD_FOLDER_MAX } from "@shared/links/new-thread-link";
import { z } from "zod";
import type { Dialogs } from "../host/dialogs/dialogs";
import { isFolder } from "../host/is-folder";
import type { PageMessages } from "../host/page-messages";
import { openWithSystem } from "../host/system";

const ORVANE_IDE_SCHEME = "orvane-ide";
const REGISTRY_TIMEOUT_MS = 5000;

const request = z.object({
  projectId: z.unknown(),
  sessionId: z.unknown().optional(),
  folder: z.unknown().optional(),
  copy: z.unknown().optional(),
});

const textUpTo = (maxLength: number, fallback: string) =>
  z
    .string()
    .transform((text) => text.trim().slice(0, maxLength) || fallback)
    .catch(fallback);

/** The texts of the "not installed" dialog: the page's translations, with English defaults. */
const notInstalledCopy = z.object({
  message: textUpTo(120, "Orvane IDE isn't installed yet"),
  detail: textUpTo(400, "Install Orvane IDE on this computer, then try again."),
  ok: textUpTo(40, "OK"),
});

interface Dependencies {
  readonly dialogs: Dialogs;
  /** The local folders that the user has approved for bots. */
  readonly approvedFolders: () => readonly string[];
  /** Opens the link in code mode. Returns whether it was valid, or undefined if Code cannot be shown. */
  readonly openInCodeMode: (link: string) => boolean | undefined;
}

/** Registers the channel that opens a bot, one of its threads or an approved folder in Orvane IDE. */
export function registerIdeHandler(
  page: PageMessages,
  { dialogs, approvedFolders, openInCodeMode }: Dependencies,
): void {
  page.handle("ide:open", async (payload): Promise<IdeOpenResult> => {
    const built = buildOrvaneIdeUrl(payload, approvedFolders());
    if ("reason" in built) return { ok: false, reason: built.reason };
    const isTaken = openInCodeMode(built.link);
    if (isTaken !== undefined) return isTaken ? { ok: true } : { ok: false, reason: "invalid-request" };
    if (!(await orvaneIdeInstalled())) {
      const { ok, message, detail } = notInstalledCopy.parse(request.parse(payload).copy ?? {});
      await dialogs.showMessage({ title: "Orvane Zoravar", message, detail, buttons: [ok] });
      return { ok: false, reason: "not-installed" };
    }
    try {
      await openWithSystem(built.link);
      return { ok: true };
    } catch (error) {
      console.warn("[orvane ide] could not open Orvane IDE:", reasonOf(error));
      return { ok: false, reason: "launch-failed" };
    }
  });
}

/**
 * Validates the page's request and builds the IDE link. The page supplies only ids and a folder, so the link never
 * holds a credential.
 */
export function buildOrvaneIdeUrl(
  payload: unknown,
  approvedFolders: readonly string[],
): { readonly link: string } | { readonly reason: string } {
  const { data } = request.safeParse(payload);
  if (!data) return { reason: "invalid-request" };
  const { projectId, sessionId, folder } = data;
  if (!isUuid(projectId)) return { reason: "invalid-project" };
  const start = `${ORVANE_IDE_SCHEME}://open?project=${projectId}`;
  if (isPresent(sessionId) && isPresent(folder)) return { reason: "invalid-request" };
  if (isPresent(sessionId))
    return isUuid(sessionId) ? { link: `${start}&session=${sessionId}` } : { reason: "invalid-session" };
  if (!isPresent(folder)) return { link: start };
  if (!isFolderPath(folder)) return { reason: "invalid-folder" };
  const approved = approvedFolders.find((candidate) => isSamePath(candidate, folder));
  if (!approved) return { reason: "folder-not-approved" };
  if (!isFolder(approved)) return { reason: "folder-missing" };
  return { link: `${start}&folder=${encodeURIComponent(approved)}` };
}

function isPresent(value: unknown): boolean {
  return value !== undefined && value !== null;
}

function isFolderPath(value: unknown): value is string {
  return (
    typeof value === "string" && value.length <= NEW_THREAD_FOLDER_MAX && !value.includes("\0") && isAbsolute(value)
  );
}

function isSamePath(a: string, b: string): boolean {
  const [first, second] = [resolve(a), resolve(b)];
  return process.platform === "win32" ? first.toLowerCase() === second.toLowerCase() : first === second;
}

/** Whether the system has a handler for the IDE's URL scheme. */
async function orvaneIdeInstalled(): Promise<boolean> {
  const ask = promisify(execFile);
  try {
    if (process.platform === "win32") {
      const tool = `${process.env.SystemRoot ?? "C:\\Windows"}\\System32\\reg.exe`;
      const key = `HKCR\\${ORVANE_IDE_SCHEME}`; // HKCR merges the per-user and machine-wide registrations.
      await ask(tool, ["query", key, "/v", "URL Protocol"], { timeout: REGISTRY_TIMEOUT_MS, windowsHide: true });
      return true;
    }
    if (process.platform === "darwin") {
      const url = `$.NSURL.URLWithString("${ORVANE_IDE_SCHEME}://open")`;
      const find = `ObjC.import("AppKit"); $.NSWorkspace.sharedWorkspace.URLForApplicationToOpenURL(${url}).js`;
      return (await ask("osascript", ["-l", "JavaScript", "-e", find])).stdout.trim() !== "";
    }
    return (await ask("xdg-mime", ["query", "default", `x-scheme-handler/${ORVANE_IDE_SCHEME}`])).stdout.trim() !== "";
  } catch {
    return false;
  }
}
