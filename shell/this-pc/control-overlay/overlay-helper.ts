import { spawn } from "node:child_process";
import { createInterface } from "node:readline";
import { compileCSharp, compileSwift } from "@shared/programs/compile-program";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import windowsSource from "./control-overlay.cs?raw";
import macSource from "./control-overlay.swift?raw";

export interface ScreenRectangle {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** What the helper draws; all positions are in physical screen pixels. It gets each as a line of JSON. */
export type OverlayCommand =
  /** Shows the glow on every display and the Stop pill. */
  | { readonly kind: "show" }
  | { readonly kind: "hide" }
  /** Frames the window that the bot works in; null removes the frame. */
  | { readonly kind: "frame"; readonly rect: ScreenRectangle | null }
  /** Moves the bot's own pointer there. */
  | { readonly kind: "point"; readonly x: number; readonly y: number; readonly ripples: boolean };

export interface OverlayHelper {
  readonly send: (command: OverlayCommand) => void;
  readonly close: () => void;
}

export interface OverlayEvents {
  readonly stopPressed: () => void;
  readonly ended: () => void;
}

export type OpenOverlayHelper = (events: OverlayEvents) => Promise<OverlayHelper>;

const stopLine = z.object({ kind: z.literal("stop") });

/** Starts a program that draws the overlay until its standard input closes. `title` is that of the Stop pill's window. */
export function startOverlayHelper(
  program: string,
  parameters: readonly string[],
  { stopPressed, ended }: OverlayEvents,
): OverlayHelper {
  const child = spawn(program, parameters, { stdio: ["pipe", "pipe", "inherit"], windowsHide: true });
  child.stdin.on("error", () => {}); // It has already ended.
  child.once("error", ended);
  child.once("exit", ended);
  createInterface({ input: child.stdout }).on("line", (line) => {
    if (stopLine.safeParse(tryParseJson(line)).success) stopPressed();
  });
  return {
    send: (command) => child.stdin.write(`${JSON.stringify(command)}\n`),
    close: () => child.stdin.end(),
  };
}

/** Returns what opens this system's helper, which is compiled on first use; undefined where bots can't use the screen. */
export function overlayHelperFor(options: {
  readonly platform: string;
  readonly folder: string;
  readonly title: string;
}): OpenOverlayHelper | undefined {
  const { platform, folder, title } = options;
  const common = { name: "orvane-overlay", title: "control overlay", folder };
  const withoutCompiler = "The control overlay needs Xcode's command-line tools (xcode-select --install).";
  if (platform === "darwin") {
    return async (events) =>
      startOverlayHelper(await compileSwift({ ...common, source: macSource, withoutCompiler }), [title], events);
  }
  if (platform !== "win32") return undefined;
  const references = () => ["System.Drawing.dll", "System.Windows.Forms.dll", "System.Web.Extensions.dll"];
  const program = { ...common, source: windowsSource, references, isWindowed: true };
  return async (events) => startOverlayHelper(await compileCSharp(program), [title], events);
}
