import { execFile } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { mkdir, rename, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import macSource from "./mac-speech.swift?raw";
import macInfo from "./mac-speech-Info.plist?raw";
import windowsSource from "./windows-speech.cs?raw";

const BUILD_TIMEOUT_MS = 240_000;
const SHOWN_ERROR_OUTPUT = 600;

export interface HelperPlaces {
  readonly platform: string;
  /** Holds the built helpers. */
  readonly cacheFolder: string;
  /** Folders that may hold a helper that was built with the release (macOS). */
  readonly prebuiltFolders?: readonly string[];
  /** The Windows folder, usually `C:\Windows`. */
  readonly systemRoot?: string;
}

export class HelperBuildError extends Error {}

/** Returns the path of this system's dictation helper. The first call for a version of its source compiles it. */
export function buildHelper(places: HelperPlaces): Promise<string> {
  return places.platform === "darwin" ? macHelper(places) : windowsHelper(places);
}

async function macHelper({ cacheFolder, prebuiltFolders = [] }: HelperPlaces): Promise<string> {
  const prebuilt = prebuiltFolders.map((folder) => join(folder, "orvane-speech")).find((file) => existsSync(file));
  if (prebuilt) return prebuilt;
  const base = join(cacheFolder, `orvane-speech-${digestOf(macSource, macInfo)}`);
  if (existsSync(base)) return base;

  await run("xcode-select", ["-p"]).catch(() => {
    throw new HelperBuildError(
      "Dictation isn't installed with this build and Xcode's command-line tools are missing (xcode-select --install).",
    );
  });
  await mkdir(cacheFolder, { recursive: true });
  await Promise.all([writeFile(`${base}.swift`, macSource), writeFile(`${base}.plist`, macInfo)]);
  const target = `${process.arch === "arm64" ? "arm64" : "x86_64"}-apple-macos12`;
  // macOS ends a program that uses the microphone without usage texts of its own before it asks the user.
  const section = ["-sectcreate", "__TEXT", "__info_plist", `${base}.plist`].flatMap((word) => ["-Xlinker", word]);
  return compile(base, "", (output) => [
    "xcrun",
    ["swiftc", "-O", "-target", target, `${base}.swift`, ...section, "-o", output],
  ]);
}

async function windowsHelper({ cacheFolder, systemRoot = "C:\\Windows" }: HelperPlaces): Promise<string> {
  const base = join(cacheFolder, `orvane-speech-${digestOf(windowsSource)}`);
  if (existsSync(`${base}.exe`)) return `${base}.exe`;

  const framework = ["Framework64", "Framework"]
    .map((name) => join(systemRoot, "Microsoft.NET", name, "v4.0.30319"))
    .find((folder) => existsSync(join(folder, "csc.exe")));
  if (!framework) throw new HelperBuildError("Dictation needs the compiler of the .NET Framework 4, which is missing.");
  await mkdir(cacheFolder, { recursive: true });
  await writeFile(`${base}.cs`, windowsSource);
  const metadata = ["Windows.Media", "Windows.Foundation", "Windows.Globalization"].map((name) =>
    join(systemRoot, "System32", "WinMetadata", `${name}.winmd`),
  );
  const libraries = ["System.Runtime.dll", "System.Runtime.InteropServices.WindowsRuntime.dll"].map((name) =>
    join(framework, name),
  );
  const references = [...metadata, ...libraries, join(framework, "WPF", "System.Speech.dll")];
  return compile(base, ".exe", (output) => [
    join(framework, "csc.exe"),
    [
      "/nologo",
      "/optimize+",
      "/target:exe",
      `/out:${output}`,
      ...references.map((file) => `/reference:${file}`),
      `${base}.cs`,
    ],
  ]);
}

/** Compiles under a temporary name, so that an interrupted build never leaves a helper that looks complete. */
async function compile(
  base: string,
  extension: string,
  command: (output: string) => [program: string, args: readonly string[]],
): Promise<string> {
  const output = `${base}-${process.pid}${extension}`;
  try {
    await run(...command(output));
    await rename(output, base + extension);
    return base + extension;
  } catch (error) {
    await rm(output, { force: true });
    const { stderr = "", stdout = "", message } = error as Error & { stdout?: string; stderr?: string };
    const reason = stderr.trim() || stdout.trim() || message;
    throw new HelperBuildError(`The dictation helper failed to compile: ${reason.slice(0, SHOWN_ERROR_OUTPUT)}`);
  }
}

function run(program: string, args: readonly string[]): Promise<unknown> {
  return promisify(execFile)(program, args, { timeout: BUILD_TIMEOUT_MS, windowsHide: true });
}

function digestOf(...sources: readonly string[]): string {
  const digest = createHash("sha256");
  for (const source of sources) digest.update(source);
  return digest.digest("hex").slice(0, 12);
}
