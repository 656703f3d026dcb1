import { DesktopHelper } from "../desktop-helper";
import type { SystemDesktop } from "../system-desktop";
import { macHotKey } from "./mac-hot-key";
import source from "./mac-hot-keys.swift?raw";
import { isOnBattery, preventSleep } from "./mac-power";

/** Returns the path of the built program; compiles it on first use. */
export type CompileHelper = (program: {
  readonly name: string;
  readonly title: string;
  readonly source: string;
  readonly withoutCompiler: string;
}) => Promise<string>;

/** Connects to the macOS desktop. It shows no tray icon, because macOS apps keep running without a window. */
export function openMacDesktop(compileHelper: CompileHelper): SystemDesktop {
  let starting: Promise<DesktopHelper> | undefined;
  const start = async () => {
    const withoutCompiler = "they need Xcode's command-line tools (xcode-select --install)";
    const program = { name: "orvane-hot-keys", title: "shortcut helper", source, withoutCompiler };
    return new DesktopHelper(await compileHelper(program), []);
  };
  return {
    findWindow: async () => undefined,
    async grabHotKey(accelerator, pressed) {
      starting ??= start();
      const helper = await starting.catch((error) => console.warn(`[orvane] no global shortcuts: ${error.message}`));
      return helper?.grabHotKey(macHotKey(accelerator), pressed);
    },
    isOnBattery,
    preventSleep,
  };
}
