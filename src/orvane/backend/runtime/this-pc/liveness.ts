import type { LocalComputerBridge } from "@shared/bridge/local-computer";
import { ignored } from "@shared/errors/ignored";
import { currentIdentity } from "@/lib/session/identity";
import { pause } from "@/orvane/sdk/abortable";
import { localComputerBridge, parseComputerState } from "./local-computer";
import { hasStatus, readTunnel } from "./tunnel-requests";

declare global {
  /**
   * Whether the page already monitors its connection, so that a second copy of this module does not start another
   * monitor.
   */
  var __orvaneLivenessWatch: boolean | undefined;
}

const CHECK_MS = 12_000;
const FIRST_CHECK_MS = 5000;
/** Delays of the checks after the worker has connected. The platform may take a moment to see it. */
const CHECKS_AFTER_CONNECTING_MS = [4000, 9000];
const QUERY = { timeoutMs: 10_000 };
const MISSES_BEFORE_RECONNECT = 2;
const RECONNECT_PAUSE_MS = 20_000;
const CONFIRMED_FOR_MS = 20_000;
const ANNOUNCEMENTS = 3;
const ANNOUNCE_PAUSE_MS = 1200;
const ONLINE_CACHE_MS = 15_000;

/** The number of consecutive checks in which the worker was connected, but the platform did not see it. */
let misses = 0;
let reconnectedAt = 0;
/** When the platform last reported this computer as connected. */
let confirmedAt = 0;
/** Whether each tunnel's computer was online at the last check; null if the platform could not be reached. */
const online = new Map<string, { readonly at: number; readonly isOnline: boolean | null }>();

/**
 * Starts periodic checks that the platform sees this computer while its worker is connected. They run until the page
 * closes.
 */
export function startLivenessWatch(): void {
  const bridge = localComputerBridge();
  if (!bridge || globalThis.__orvaneLivenessWatch) return;
  globalThis.__orvaneLivenessWatch = true;
  const checkLiveness = () => void checkComputerLiveness(bridge).catch(ignored("the next check runs anyway"));
  let lastConnection = "";
  bridge.onState((status) => {
    const { connection } = parseComputerState(status);
    const hasConnected = connection === "connected" && lastConnection !== "connected";
    lastConnection = connection;
    if (hasConnected) for (const delay of CHECKS_AFTER_CONNECTING_MS) setTimeout(checkLiveness, delay);
  });
  setInterval(checkLiveness, CHECK_MS);
  setTimeout(checkLiveness, FIRST_CHECK_MS);
}

/**
 * Checks that the platform sees this computer. After several misses, makes the worker reconnect. An outage of the
 * platform does not count as a miss.
 */
export async function checkComputerLiveness(bridge: LocalComputerBridge): Promise<void> {
  const { paired, deviceId, connection, userId } = parseComputerState(await bridge.status());
  if (!paired || !deviceId || connection !== "connected") {
    misses = 0;
    return;
  }
  const isLive = await readTunnel(deviceId, QUERY).then(
    (tunnel) => tunnel.isLive,
    ignored("an unreachable platform does not count as a miss"),
  );
  if (isLive !== false) {
    misses = 0;
    if (isLive) confirmedAt = Date.now();
    const user = currentIdentity();
    // Earlier versions did not store the pairing's owner. The platform has just confirmed that it is this user.
    if (isLive && !userId && user) await bridge.pair({ userId: user.userId });
    return;
  }
  misses += 1;
  if (misses < MISSES_BEFORE_RECONNECT || Date.now() - reconnectedAt <= RECONNECT_PAUSE_MS) return;
  misses = 0;
  reconnectedAt = Date.now();
  console.info("[orvane computer] Orvane lost this computer's connection while it is connected here — reconnecting");
  await bridge.reconnect();
}

/** Makes this computer announce itself until the platform sees it, but only a few times. */
export async function announceUntilSeen(bridge: LocalComputerBridge, tunnelId: string): Promise<void> {
  if (Date.now() - confirmedAt < CONFIRMED_FOR_MS) return;
  for (let attempt = 0; attempt < ANNOUNCEMENTS; attempt += 1) {
    const isSeen = await readTunnel(tunnelId).then(
      ({ isLive }) => isLive,
      () => true, // an error does not mean that the computer is offline
    );
    if (isSeen) {
      confirmedAt = Date.now();
      return;
    }
    if (attempt === 0) console.info("[orvane computer] Orvane does not see this computer yet; announcing");
    await bridge.announce();
    await pause(ANNOUNCE_PAUSE_MS);
  }
}

/**
 * Whether one of the user's computers is online; null if the platform cannot be reached. The result is cached for 15
 * seconds.
 */
export async function isComputerOnline(tunnelId: string): Promise<boolean | null> {
  const known = online.get(tunnelId);
  if (known && Date.now() - known.at < ONLINE_CACHE_MS) return known.isOnline;
  const isOnline = await readTunnel(tunnelId, QUERY).then(
    ({ isLive }) => isLive,
    (error) => (hasStatus(error, 404) ? false : null),
  );
  online.set(tunnelId, { at: Date.now(), isOnline });
  return isOnline;
}
