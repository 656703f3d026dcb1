import { homedir } from "node:os";
import { parse, sep } from "node:path";
import type { ApprovedFolder } from "@shared/bridge/local-computer";
import { isNetworkPath } from "@shared/links/new-thread-link";
import { isRecord } from "@shared/values/is-record";
import { isFolder, isFolderAsync } from "../host/is-folder";
import type { PageMessages } from "../host/page-messages";
import type { FolderPicker } from "../system/folder-picker";
import { realPath, realPathAsync } from "./approved-folders";
import type { AskUser } from "./ask-user";
import { listFiles } from "./list-files";
import type { Supervisor } from "./supervisor";

interface Dependencies {
  readonly supervisor: Supervisor;
  readonly folders: Pick<FolderPicker, "choose">;
  readonly ask: AskUser;
  readonly showInFileManager: (path: string) => Promise<void>;
  readonly extensionFolder: string;
}

/** A warning for the user: the file tools are confined to the folder, but commands are not. */
const COMMANDS_NOTE = "Bots can also run commands there, and a command can reach all that you can.";
const FOLDER_DIALOG = { title: "Choose a folder Orvane can work in", accept: "Share this folder" };

/** Registers the channels through which the page controls bots' access to this computer. */
export function registerThisPcHandlers(page: Pick<PageMessages, "handle">, dependencies: Dependencies): void {
  const { supervisor, folders, ask, showInFileManager, extensionFolder } = dependencies;

  const askAboutFolder = (path: string) =>
    holdsAllFiles(path)
      ? ask("Allow bots to use all your files?", `${path} also holds the sign-ins and keys of your programs.`)
      : ask("Allow bots to use this folder?", `${path}\n\n${COMMANDS_NOTE}`);

  /** Registers a channel whose handler does its work and then returns the status. */
  const handle = (channel: string, work: (...parameters: unknown[]) => unknown) =>
    page.handle(`local-computer:${channel}`, async (...parameters) => {
      await work(...parameters);
      return supervisor.status();
    });

  handle("status", () => {});
  handle("pair", (pairing) => supervisor.pair(pairing));
  handle("unpair", () => supervisor.unpair());
  handle("forget-folder", (folder) => supervisor.folders.forget(toText(folder)));
  handle("halt", (reason, thread) =>
    supervisor.halt(typeof reason === "string" ? reason : undefined, toText(thread) || undefined),
  );
  handle("resume", () => supervisor.resume());
  handle("set-defaults", (choices) => supervisor.setDefaults(choices));
  handle("set-keep-awake", (isOn) => supervisor.setKeepAwake(isOn === true));
  handle("set-desktop-control", (isOn) => supervisor.setDesktopControl(isOn === true));
  handle("reconnect", () => supervisor.reconnect());
  handle("set-fast-key", (key) => supervisor.fast.setKey(key));
  handle("set-fast-enabled", (isOn) => supervisor.setFastMode(isOn === true));
  handle("sign-in-open", (address) => {
    const url = toText(address);
    supervisor.sendRequest({ type: "signInOpen", ...(/^https?:\/\//i.test(url) && { url }) });
  });
  handle("sign-in-clear", () => supervisor.sendRequest({ type: "signInClear" }));
  handle("sign-in-refresh", () => supervisor.send({ type: "signInSites" }));

  page.handle("local-computer:pick-folder", async (start): Promise<ApprovedFolder | null> => {
    const folder = await folders.choose(isFolder(toText(start)) ? start : undefined, FOLDER_DIALOG);
    const isDenied = folder === null || (holdsAllFiles(folder) && (await askAboutFolder(folder)) === "deny");
    return isDenied ? null : supervisor.folders.approve(folder);
  });
  page.handle("local-computer:allow-folder", async (folder): Promise<ApprovedFolder | null> => {
    if (!toText(folder)) throw new Error("No folder to allow");
    const path = realPath(toText(folder));
    return (await askAboutFolder(path)) === "allow" ? supervisor.folders.approve(path) : null;
  });
  page.handle("local-computer:ask-permission", (question) => {
    const { message, detail } = isRecord(question) ? question : {};
    return ask(toText(message) || "Allow this?", toText(detail));
  });
  page.handle("local-computer:check-folder", async (folder) => {
    const given = toText(folder);
    if (!given) return { path: "", exists: false, approved: false };
    // Do not access network paths before the user has approved them, because a bot may have chosen the path.
    if (isNetworkPath(given) && !supervisor.folders.has(given)) return { path: given, exists: true, approved: false };
    const path = await realPathAsync(given);
    return { path, exists: await isFolderAsync(path), approved: supervisor.folders.hasRealPath(path) };
  });
  page.handle("local-computer:list-files", (given) => {
    const roots = Array.isArray(given) ? given.map(toText).filter(Boolean) : [];
    return listFiles(roots.filter((root) => supervisor.folders.has(root) && isFolder(root)));
  });
  page.handle("local-computer:begin-run", (thread, run) => supervisor.beginRun(thread, run));
  page.handle("local-computer:thread-gone", (thread) => {
    if (toText(thread)) supervisor.send({ type: "threadGone", threadId: toText(thread) });
    return true;
  });
  page.handle("local-computer:set-thread-folders", (threads) => {
    supervisor.setThreadFolders(threads);
    return true;
  });
  page.handle("local-computer:delivered", (delivered) => {
    const { requestId, path, error } = isRecord(delivered) ? delivered : {};
    if (typeof requestId !== "string") return;
    const result = { ...(typeof path === "string" && { path }), ...(typeof error === "string" && { error }) };
    supervisor.send({ type: "delivered", requestId, ...result });
  });
  page.handle("local-computer:announce", () => {
    supervisor.send({ type: "announce" });
    return true;
  });
  page.handle("local-computer:test-fast", (key) => supervisor.fast.testKey(key));
  page.handle("local-computer:fast-selftest", (job) => supervisor.fast.selfTest(job));
  page.handle("local-computer:show-chrome-extension", async () => {
    await showInFileManager(`${extensionFolder}/manifest.json`);
    return extensionFolder;
  });
}

/** Whether a folder is a whole disk or contains the user's home folder. `path` must be a real path. */
function holdsAllFiles(path: string): boolean {
  return path === parse(path).root || `${realPath(homedir())}${sep}`.startsWith(`${path}${sep}`);
}

/** Returns the value if it is a string, otherwise "". */
function toText(value: unknown): string {
  return typeof value === "string" ? value : "";
}
