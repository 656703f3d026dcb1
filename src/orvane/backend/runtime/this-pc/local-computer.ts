import type { LocalComputerBridge } from "@shared/bridge/local-computer";
import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";
import { statusForUser } from "@/lib/computer/status-for-user";
import { pause } from "@/orvane/sdk/abortable";

const text = z.string().catch("");
const flag = z.boolean().catch(false);
const choice = z.string().nullable().catch(null);
const options = z.array(z.object({ id: z.string(), name: z.string() })).catch([]);

/** The fields of the shell's status that the backend uses. Other fields are passed on to the UI. */
const stateSchema = z.looseObject({
  paired: flag,
  userId: z.string().optional().catch(undefined),
  /** This computer's tunnel id. */
  deviceId: z.string().min(1).nullable().catch(null),
  deviceIdsOfOthers: z.record(z.string(), z.string()).optional().catch(undefined),
  deviceName: text,
  platform: text,
  /** The worker's connection state. Only "connected" means that it has reached the platform. */
  connection: text,
  halted: flag,
  haltedAt: z.number().catch(0),
  zoravarSupported: flag,
  zoravarControl: flag,
  fast: z.object({ configured: flag, enabled: flag }).catch({ configured: false, enabled: false }),
  chrome: z.object({ connected: flag }).catch({ connected: false }),
  defaults: z
    .object({
      browser: choice,
      editor: choice,
      terminal: choice,
      options: z.object({ browser: options, editor: options, terminal: options }),
    })
    .optional()
    .catch(undefined),
});

export type ComputerState = Readonly<z.infer<typeof stateSchema>>;

const POLL_MS = 400;

/** The shell's access to this computer; undefined in a plain browser and on a phone. */
export function localComputerBridge(): LocalComputerBridge | undefined {
  return desktopBridge()?.localComputer;
}

export function parseComputerState(status: unknown): ComputerState {
  return statusForUser(stateSchema.parse(status));
}

export async function readComputerState(): Promise<ComputerState | undefined> {
  const bridge = localComputerBridge();
  return bridge && parseComputerState(await bridge.status());
}

/**
 * Whether fast mode is on: the computer then completes whole jobs itself, with a decision model that uses the user's
 * API key.
 */
export function fastModeOn({ fast }: ComputerState): boolean {
  return fast.configured && fast.enabled;
}

/** Polls until the worker is connected or the timeout has passed. Resolves to the last state. */
export async function waitForConnected(bridge: LocalComputerBridge, timeoutMs: number): Promise<ComputerState> {
  const deadline = Date.now() + timeoutMs;
  for (;;) {
    await pause(POLL_MS);
    const state = parseComputerState(await bridge.status());
    if (state.connection === "connected" || Date.now() >= deadline) return state;
  }
}

/** Whether two paths name the same folder. Windows ignores letter case and accepts both slashes. */
export function sameFolderLoose(one: string, other: string, platform: string): boolean {
  return folderKey(one, platform) === folderKey(other, platform);
}

export function folderKey(folder: string, platform: string): string {
  if (platform === "win32") return folder.replaceAll("/", "\\").replace(/\\+$/, "").toLowerCase();
  return folder.replace(/(?<=.)\/+$/, "");
}
