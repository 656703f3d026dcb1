import { spawn, spawnSync } from "node:child_process";

/** Whether a real or virtual (Xvfb) display is available. */
export const canShowWindows =
  process.platform !== "linux" || Boolean(process.env.DISPLAY) || spawnSync("Xvfb", ["-help"]).error === undefined;

export interface Display {
  readonly environment: NodeJS.ProcessEnv;
  stop(): void;
}

/** Uses the existing display, or starts a virtual one. Without Xvfb the app runs without a window. */
export async function openDisplay(): Promise<Display> {
  if (process.platform !== "linux" || process.env.DISPLAY || !canShowWindows) return { environment: {}, stop() {} };
  const screen = spawn("Xvfb", ["-displayfd", "3", "-screen", "0", "1600x1000x24", "-nolisten", "tcp"], {
    stdio: ["ignore", "ignore", "ignore", "pipe"],
  });
  const number = await new Promise<string>((resolve, reject) => {
    screen.stdio[3]?.once("data", (text) => resolve(String(text).trim()));
    screen.once("exit", () => reject(new Error("Xvfb did not start")));
  });
  return { environment: { DISPLAY: `:${number}` }, stop: () => screen.kill() };
}
