import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { delimiter, join } from "node:path";
import type { AppRole, DefaultApps } from "@shared/this-pc/worker-messages";

interface App {
  readonly id: string;
  readonly name: string;
  /** Paths relative to the folders in which the system installs programs; "always" if the app is part of the system. */
  readonly files: readonly string[] | "always";
}

type Apps = Readonly<Record<AppRole, readonly App[]>>;

const app = (id: string, name: string, ...files: readonly string[]): App => ({ id, name, files });
const systemApp = (id: string, name: string): App => ({ id, name, files: "always" });

const WINDOWS: Apps = {
  browser: [
    app("chrome", "Google Chrome", "Google\\Chrome\\Application\\chrome.exe"),
    app("edge", "Microsoft Edge", "Microsoft\\Edge\\Application\\msedge.exe"),
    app("firefox", "Firefox", "Mozilla Firefox\\firefox.exe"),
    app("brave", "Brave", "BraveSoftware\\Brave-Browser\\Application\\brave.exe"),
  ],
  editor: [
    app("code", "Visual Studio Code", "Programs\\Microsoft VS Code\\Code.exe", "Microsoft VS Code\\Code.exe"),
    app("cursor", "Cursor", "Programs\\cursor\\Cursor.exe"),
    systemApp("notepad", "Notepad"),
  ],
  terminal: [
    app("wt", "Windows Terminal", "Microsoft\\WindowsApps\\wt.exe"),
    systemApp("powershell", "PowerShell"),
    systemApp("cmd", "Command Prompt"),
  ],
};

const MAC: Apps = {
  browser: [
    app("chrome", "Google Chrome", "Google Chrome.app"),
    app("edge", "Microsoft Edge", "Microsoft Edge.app"),
    app("firefox", "Firefox", "Firefox.app"),
    app("brave", "Brave", "Brave Browser.app"),
    systemApp("safari", "Safari"),
  ],
  editor: [
    app("code", "Visual Studio Code", "Visual Studio Code.app"),
    app("cursor", "Cursor", "Cursor.app"),
    systemApp("textedit", "TextEdit"),
  ],
  terminal: [app("iterm", "iTerm", "iTerm.app"), systemApp("terminal", "Terminal")],
};

/** The apps on Linux, which are found on PATH. */
const LINUX: Apps = {
  browser: [
    app("chrome", "Google Chrome", "google-chrome-stable", "google-chrome"),
    app("chromium", "Chromium", "chromium", "chromium-browser"),
    app("edge", "Microsoft Edge", "microsoft-edge-stable", "microsoft-edge"),
    app("firefox", "Firefox", "firefox"),
    app("brave", "Brave", "brave-browser"),
  ],
  editor: [
    app("code", "Visual Studio Code", "code"),
    app("cursor", "Cursor", "cursor"),
    app("gnome-text-editor", "Text Editor", "gnome-text-editor", "gedit"),
    app("kate", "Kate", "kate"),
  ],
  terminal: [
    app("gnome-terminal", "Terminal", "gnome-terminal"),
    app("konsole", "Konsole", "konsole"),
    app("xfce4-terminal", "Xfce Terminal", "xfce4-terminal"),
    app("xterm", "XTerm", "xterm"),
  ],
};

const ROLES: readonly AppRole[] = ["browser", "editor", "terminal"];

export type AppChoices = Readonly<Partial<Record<AppRole, string>>>;

interface System {
  readonly platform: string;
  readonly env: NodeJS.ProcessEnv;
}

const THIS_SYSTEM: System = { platform: process.platform, env: process.env };

/** Returns the app for each role: the chosen one if it is installed, otherwise the first installed one. */
export function defaultApps(chosen: AppChoices, system = THIS_SYSTEM): DefaultApps {
  const installed = (role: AppRole) => installedApps(role, system).map(({ id, name }) => ({ id, name }));
  const options = { browser: installed("browser"), editor: installed("editor"), terminal: installed("terminal") };
  const pickInstalled = (role: AppRole) =>
    (options[role].find(({ id }) => id === chosen[role]) ?? options[role][0])?.id ?? null;
  return {
    browser: pickInstalled("browser"),
    editor: pickInstalled("editor"),
    terminal: pickInstalled("terminal"),
    options,
  };
}

/** Applies a change from the page to the choices. Ignores apps that are not installed. */
export function changedApps(chosen: AppChoices, change: unknown, system = THIS_SYSTEM): AppChoices {
  const wanted = new Map(Object.entries(typeof change === "object" && change ? change : {}));
  const accepted = ROLES.flatMap((role) => {
    const found = installedApps(role, system).find(({ id }) => id === wanted.get(role));
    return found ? [[role, found.id]] : [];
  });
  return { ...chosen, ...Object.fromEntries(accepted) };
}

function installedApps(role: AppRole, { platform, env }: System): readonly App[] {
  const apps = platform === "darwin" ? MAC : platform === "win32" ? WINDOWS : LINUX;
  const folders = programFolders({ platform, env });
  return apps[role].filter(
    ({ files }) => files === "always" || files.some((file) => folders.some((folder) => existsSync(join(folder, file)))),
  );
}

function programFolders({ platform, env }: System): readonly string[] {
  if (platform === "darwin") return ["/Applications", join(homedir(), "Applications"), "/System/Applications"];
  if (platform !== "win32") return (env.PATH ?? "").split(delimiter).filter(Boolean);
  return [env["ProgramFiles(x86)"], env.ProgramFiles, env.LOCALAPPDATA].filter((folder) => folder !== undefined);
}
