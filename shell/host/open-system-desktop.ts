import { join } from "node:path";
import { openLinuxDesktop } from "./linux/linux-desktop";
import type { SessionBus } from "./linux/session-bus";
import { type CompileHelper, openMacDesktop } from "./mac/mac-desktop";
import type { SystemDesktop } from "./system-desktop";
import { openWindowsDesktop } from "./windows/windows-desktop";

interface Options {
  readonly bus: SessionBus | undefined;
  /** The folder of the built app. */
  readonly distFolder: string;
  /** Compiles a Swift program. */
  readonly compileHelper: CompileHelper;
}

/** Returns the desktop features of this system. Never rejects: unsupported features are missing from the result. */
export async function openSystemDesktop({ bus, distFolder, compileHelper }: Options): Promise<SystemDesktop> {
  switch (process.platform) {
    case "win32":
      return openWindowsDesktop(join(distFolder, "windows-desktop/main.js"));
    case "darwin":
      return openMacDesktop(compileHelper);
    default:
      return openLinuxDesktop(bus);
  }
}
