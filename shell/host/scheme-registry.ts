import { execFile } from "node:child_process";
import { mkdirSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { promisify } from "node:util";
import { ignored } from "@shared/errors/ignored";
import { DESKTOP_ENTRY, writeDesktopEntry } from "./linux/desktop-entry";

/** The operating system's registry of handlers for link schemes. */
export interface SchemeRegistry {
  /** Returns the name or command of the program that handles the scheme; empty if there is none. */
  handlerOf(scheme: string): Promise<string>;
  /** Registers this app as the handler of these schemes. Replaces its earlier registrations. */
  claim(schemes: readonly string[]): Promise<void>;
}

/** The system functions that the registries use; tests pass fakes. */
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
  /** The command that starts this app; the opened link is appended to it. */
  readonly command: readonly string[];
  /** The path of the app's icon. */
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
      // Run it in the background: if this starts the app, the command runs until the app quits.
      const start = `do shell script ${JSON.stringify(line)} & quoted form of theLink & " >/dev/null 2>&1 &"`;
      mkdirSync(dirname(applet), { recursive: true });
      await run("osacompile", "-o", applet, "-e", "on open location theLink", "-e", start, "-e", "end open location");
      await run("plutil", "-replace", "CFBundleIdentifier", "-string", APPLET_ID, plist);
      const types = JSON.stringify([{ CFBundleURLSchemes: schemes }]);
      await run("plutil", "-replace", "CFBundleURLTypes", "-json", types, plist);
      // Sign the applet again, because editing the property list invalidated its signature.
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
