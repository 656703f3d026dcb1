import { compileSwift } from "../compile-program";
import { DesktopHelper } from "../desktop-helper";
import type { SystemDesktop } from "../system-desktop";
import { macHotKey } from "./mac-hot-key";
import source from "./mac-hot-keys.swift?raw";

/** macOS has no tray, and the app goes on without its window there. */
export function openMacDesktop(cacheFolder: string): SystemDesktop {
  let starting: Promise<DesktopHelper> | undefined;
  const start = async () => {
    const withoutCompiler = "they need Xcode's command-line tools (xcode-select --install)";
    const program = { name: "orvane-hot-keys", title: "shortcut helper", source, folder: cacheFolder, withoutCompiler };
    return new DesktopHelper(await compileSwift(program), []);
  };
  return {
    findWindow: async () => undefined,
    async grabHotKey(accelerator, pressed) {
      starting ??= start();
      const helper = await starting.catch((error) => console.warn(`[orvane] no global shortcuts: ${error.message}`));
      return helper?.grabHotKey(macHotKey(accelerator), pressed);
    },
  };
}
