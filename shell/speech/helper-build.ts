import { existsSync } from "node:fs";
import { join } from "node:path";
import { compileCSharp, compileSwift } from "@shared/programs/compile-program";
import macSource from "./mac-speech.swift?raw";
import macInfo from "./mac-speech-Info.plist?raw";
import windowsSource from "./windows-speech.cs?raw";

const TITLE = "dictation helper";

export interface HelperPlaces {
  readonly platform: string;
  /** The folder for the compiled helpers. */
  readonly cacheFolder: string;
  /** Folders that may contain a helper compiled with the release (macOS only). */
  readonly prebuiltFolders?: readonly string[];
  /** The Windows folder, usually `C:\Windows`. */
  readonly systemRoot?: string;
}

/** Returns the path of this system's dictation helper. Compiles it on the first call for each version of its source. */
export function buildHelper(places: HelperPlaces): Promise<string> {
  return places.platform === "darwin" ? macHelper(places) : windowsHelper(places);
}

async function macHelper({ cacheFolder, prebuiltFolders = [] }: HelperPlaces): Promise<string> {
  const prebuilt = prebuiltFolders.map((folder) => join(folder, "orvane-speech")).find((file) => existsSync(file));
  if (prebuilt) return prebuilt;
  return compileSwift({
    name: "orvane-speech",
    title: TITLE,
    source: macSource,
    // Include usage descriptions: macOS kills a program that uses the microphone without them.
    info: macInfo,
    folder: cacheFolder,
    withoutCompiler:
      "Dictation isn't installed with this build and Xcode's command-line tools are missing (xcode-select --install).",
  });
}

function windowsHelper({ cacheFolder, systemRoot = "C:\\Windows" }: HelperPlaces): Promise<string> {
  const metadata = ["Windows.Media", "Windows.Foundation", "Windows.Globalization"].map((name) =>
    join(systemRoot, "System32", "WinMetadata", `${name}.winmd`),
  );
  const libraries = ["System.Runtime.dll", "System.Runtime.InteropServices.WindowsRuntime.dll"];
  return compileCSharp({
    name: "orvane-speech",
    title: TITLE,
    source: windowsSource,
    folder: cacheFolder,
    systemRoot,
    references: (framework) => [
      ...metadata,
      ...libraries.map((name) => join(framework, name)),
      join(framework, "WPF", "System.Speech.dll"),
    ],
  });
}
