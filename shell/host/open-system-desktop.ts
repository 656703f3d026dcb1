import { join } from "node:path";
import { openLinuxDesktop } from "./linux/linux-desktop";
import type { SessionBus } from "./linux/session-bus";
import { openMacDesktop } from "./mac/mac-desktop";
import type { SystemDesktop } from "./system-desktop";
import { openWindowsDesktop } from "./windows/windows-desktop";

interface Options {
  readonly bus: SessionBus | undefined;
  /** The folder of the built app. */
  readonly distFolder: string;
  /** Holds the helpers that are compiled on first use. */
  readonly cacheFolder: string;
}

/** Never rejects: what the system lacks is missing from the result. */
export async function openSystemDesktop({ bus, distFolder, cacheFolder }: Options): Promise<SystemDesktop> {
  switch (process.platform) {
    case "win32":
      return openWindowsDesktop(join(distFolder, "windows-desktop/main.js"));
    case "darwin":
      return openMacDesktop(cacheFolder);
    default:
      return openLinuxDesktop(bus);
  }
}
