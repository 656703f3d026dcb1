import { existsSync } from "node:fs";
import { join } from "node:path";
import { compileCSharp, compileSwift } from "@shared/programs/compile-program";
import { type ToolContext, ToolError } from "../tools/tool";
import windowsSource from "./desktop-driver.cs?raw";
import macSource from "./desktop-driver.swift?raw";
import macInfo from "./desktop-driver-Info.plist?raw";
import type { DesktopOptions } from "./desktop-sessions";
import { startDriver } from "./driver";

const PROGRAM = { name: "orvane-desk", title: "desktop driver" };

/** Returns a function that starts this system's desktop driver. The driver is compiled on first use. */
export function desktopDriver(context: Pick<ToolContext, "settings" | "environment">): DesktopOptions["start"] {
  return async (ended) => {
    const { driverDir, profileRoot = "" } = context.settings.start ?? {};
    const folder = join(profileRoot, "helpers");
    const program = process.platform === "darwin" ? await macDriver(driverDir, folder) : await windowsDriver(folder);
    return startDriver({ program, parameters: [], env: context.environment() }, ended);
  };
}

async function macDriver(driverDir: string | null | undefined, folder: string): Promise<string> {
  const prebuilt = join(driverDir ?? "", PROGRAM.name);
  if (driverDir && existsSync(prebuilt)) return prebuilt;
  const withoutCompiler = "Using the screen needs Xcode's command-line tools (xcode-select --install).";
  return compileSwift({ ...PROGRAM, source: macSource, info: macInfo, folder, withoutCompiler });
}

async function windowsDriver(folder: string): Promise<string> {
  if (process.platform !== "win32") throw new ToolError("UNSUPPORTED", "This system has no screen control");
  const systemRoot = process.env.SystemRoot ?? "C:\\Windows";
  const metadata = [
    "Windows.Foundation",
    "Windows.Globalization",
    "Windows.Graphics",
    "Windows.Media",
    "Windows.Storage",
  ];
  const libraries = [
    "System.Runtime.dll",
    "System.Runtime.WindowsRuntime.dll",
    "System.Drawing.dll",
    "Microsoft.CSharp.dll",
  ];
  const automation = ["UIAutomationClient.dll", "UIAutomationTypes.dll", "WindowsBase.dll"];
  return compileCSharp({
    ...{ ...PROGRAM, source: windowsSource, folder, systemRoot },
    references: (framework) => [
      ...metadata.map((name) => join(systemRoot, "System32", "WinMetadata", `${name}.winmd`)),
      ...[...libraries, "System.Windows.Forms.dll", "System.Web.Extensions.dll"].map((name) => join(framework, name)),
      ...automation.map((name) => join(framework, "WPF", name)),
    ],
  });
}
