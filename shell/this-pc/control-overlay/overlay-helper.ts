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

/** A command for the helper, which is sent as one line of JSON. All positions are in physical screen pixels. */
export type OverlayCommand =
  /** Shows the Stop button, and a glow around every display. */
  | { readonly kind: "show" }
  | { readonly kind: "hide" }
  /** Draws a frame around the window that the bot is using; null removes it. */
  | { readonly kind: "frame"; readonly rect: ScreenRectangle | null }
  /** Moves the bot's own pointer to this position. */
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

/**
 * Starts the program that draws the overlay. It exits when its standard input closes. `title` is the window title of
 * the Stop button.
 */
export function startOverlayHelper(
  program: string,
  parameters: readonly string[],
  { stopPressed, ended }: OverlayEvents,
): OverlayHelper {
  const child = spawn(program, parameters, { stdio: ["pipe", "pipe", "inherit"], windowsHide: true });
  child.stdin.on("error", () => {}); // The helper has already exited.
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

/**
 * Returns a function that starts this system's helper and compiles it on first use; undefined if bots cannot use the
 * screen.
 */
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
