import { execFile } from "node:child_process";
import { mkdirSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { promisify } from "node:util";
import { ignored } from "@shared/errors/ignored";
import { DESKTOP_ENTRY, writeDesktopEntry } from "./linux/desktop-entry";

/** The system's table of which program opens which kind of link. */
export interface SchemeRegistry {
  /** The name or command of the scheme's handler; empty if there is none. */
  handlerOf(scheme: string): Promise<string>;
  /** Makes this app the handler of all the schemes, in place of those it had claimed before. */
  claim(schemes: readonly string[]): Promise<void>;
}

/** What the registries need of the operating system. */
interface System {
  readonly platform: string;
  readonly home: string;
  readonly env: NodeJS.ProcessEnv;
  /** Resolves to the program's trimmed output. */
  run(program: string, ...parameters: string[]): Promise<string>;
}

const TIMEOUT_MS = 15_000;
const APPLET = "Orvane Zoravar Links.app";
const APPLET_ID = "local.orvane.zoravar.links";
const LSREGISTER =
  "/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support/lsregister";

const THIS_SYSTEM: System = {
  platform: process.platform,
  home: homedir(),
  env: process.env,
  async run(program, ...parameters) {
    return (await promisify(execFile)(program, parameters, { timeout: TIMEOUT_MS, windowsHide: true })).stdout.trim();
  },
};

interface App {
  /** Starts this app; the link is appended to it. */
  readonly command: readonly string[];
  /** The path of its icon. */
  readonly icon: string;
}

export function schemeRegistry(app: App, system = THIS_SYSTEM): SchemeRegistry {
  if (system.platform === "darwin") return launchServices(app.command, system);
  return system.platform === "win32" ? windowsRegistry(app.command, system) : desktopEntries(app, system);
}

/** macOS gives schemes only to app bundles, so the handler is an AppleScript applet that runs the command. */
function launchServices(command: readonly string[], { home, run }: System): SchemeRegistry {
  const runScript = (source: string) => run("osascript", "-l", "JavaScript", "-e", `ObjC.import("AppKit"); ${source}`);
  return {
    handlerOf(scheme) {
      const url = `$.NSURL.URLWithString(${JSON.stringify(`${scheme}://`)})`;
      const app = `$.NSWorkspace.sharedWorkspace.URLForApplicationToOpenURL(${url})`;
      return runScript(`const app = ${app}; app.isNil() ? "" : app.lastPathComponent.js`);
    },
    async claim(schemes) {
      const applet = join(home, "Applications", APPLET);
      const plist = join(applet, "Contents/Info.plist");
      const line = command.map((word) => `'${word.replaceAll("'", "'\\''")}' `).join("");
      // In the background, because a first start runs until the app quits.
      const start = `do shell script ${JSON.stringify(line)} & quoted form of theLink & " >/dev/null 2>&1 &"`;
      mkdirSync(dirname(applet), { recursive: true });
      await run("osacompile", "-o", applet, "-e", "on open location theLink", "-e", start, "-e", "end open location");
      await run("plutil", "-replace", "CFBundleIdentifier", "-string", APPLET_ID, plist);
      const types = JSON.stringify([{ CFBundleURLSchemes: schemes }]);
      await run("plutil", "-replace", "CFBundleURLTypes", "-json", types, plist);
      // Editing the property list broke the applet's ad hoc signature.
      await run("codesign", "--force", "--sign", "-", applet);
      await run(LSREGISTER, "-f", applet);
      const claims = schemes.map((scheme) => {
        const names = `$(${JSON.stringify(scheme)}), $("${APPLET_ID}")`;
        return `$.LSSetDefaultHandlerForURLScheme(${names})`;
      });
      await runScript(`ObjC.import("CoreServices"); ${claims.join("; ")}`);
    },
  };
}

function windowsRegistry(command: readonly string[], { env, run }: System): SchemeRegistry {
  const tool = `${env.SystemRoot ?? "C:\\Windows"}\\System32\\reg.exe`;
  return {
    async handlerOf(scheme) {
      const listing = await run(tool, "query", `HKCR\\${scheme}\\shell\\open\\command`, "/ve").catch(
        ignored("no program has registered the scheme", ""),
      );
      return /REG_\w+\s+(.*)/.exec(listing)?.[1] ?? "";
    },
    async claim(schemes) {
      const line = [...command, "%1"].map((word) => `"${word}"`).join(" ");
      for (const scheme of schemes) {
        const key = `HKCU\\Software\\Classes\\${scheme}`;
        await run(tool, "add", key, "/v", "URL Protocol", "/d", "", "/f");
        await run(tool, "add", `${key}\\shell\\open\\command`, "/ve", "/d", line, "/f");
      }
    },
  };
}

function desktopEntries({ command, icon }: App, { home, env, run }: System): SchemeRegistry {
  return {
    handlerOf: (scheme) => run("xdg-mime", "query", "default", `x-scheme-handler/${scheme}`),
    async claim(schemes) {
      writeDesktopEntry(env.XDG_DATA_HOME || join(home, ".local/share"), { command, icon, schemes });
      await run("xdg-mime", "default", DESKTOP_ENTRY, ...schemes.map((scheme) => `x-scheme-handler/${scheme}`));
    },
  };
}
