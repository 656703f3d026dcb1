import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import { currentIdentity } from "@/lib/session/identity";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { cloudApi } from "../../platform/cloud-api";
import { HttpError } from "../../router/responses";
import { type ComputerState, localComputerBridge, parseComputerState } from "./local-computer";
import { hasStatus, readTunnel } from "./tunnel-requests";

const credentialSchema = z.object({ tunnelId: z.string().min(1), setupToken: z.string().min(1) });

let running: Promise<ComputerState> | undefined;

/**
 * Pairs this computer with the platform, unless it is connected with a valid pairing. Concurrent calls share one
 * pairing: a second one would replace the first, and invalidate the device id that a thread has just stored.
 */
export function pairThisComputer(): Promise<ComputerState> {
  running ??= pairIfNeeded().finally(() => {
    running = undefined;
  });
  return running;
}

async function pairIfNeeded(): Promise<ComputerState> {
  const bridge = localComputerBridge();
  if (!bridge) throw new HttpError("Connecting a computer needs Orvane Zoravar", 409);
  const userId = currentIdentity()?.userId;
  if (!userId) throw new HttpError("Sign in to Orvane to connect this computer", 401);
  let state = parseComputerState(await bridge.status());
  if (!state.paired && state.deviceId) {
    // Another account has used this computer since. Restore the user's own pairing, because their threads refer to it.
    const restored = await bridge.pair({ userId }).catch(ignored("a new pairing replaces it"));
    if (restored) state = parseComputerState(restored);
  }
  if (state.paired && !(await isPairingLost(state))) return state;
  const { deviceName, zoravarSupported } = state;
  const capabilities = ["filesystem", "shell", ...(zoravarSupported ? ["zoravar"] : [])];
  const response = await cloudApi.post("/tunnel/connections", { name: deviceName, capabilities });
  const credential = credentialSchema.safeParse(response).data;
  if (!credential) throw new HttpError("Orvane did not return a credential for this computer", 502);
  const { tunnelId, setupToken: token } = credential;
  console.info(`[orvane computer] paired ${deviceName} as ${tunnelId}`);
  return parseComputerState(
    await bridge.pair({ tunnelId, token, apiUrl: `${APP_CONFIG.backendUrl}/tunnel`, deviceName, userId }),
  );
}

/** Whether the platform no longer accepts the pairing, for example because it belongs to another account. */
async function isPairingLost({ connection, deviceId }: ComputerState): Promise<boolean> {
  if (connection === "rejected" || !deviceId) return true;
  return readTunnel(deviceId, { timeoutMs: 10_000 }).then(
    () => false,
    (error) => hasStatus(error, 403, 404),
  );
}
