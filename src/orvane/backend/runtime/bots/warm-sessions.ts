import { ignored } from "@shared/errors/ignored";
import { markSessionFresh } from "@/orvane/sdk/platform/fresh-sessions";
import { cloudApi } from "../../platform/cloud-api";
import { mayHaveTakenEffect } from "../../router/attempts";
import { type BotRecord, botIdOf } from "./bot-record";
import { type CloudSession, readSession, readSessions } from "./platform-records";

/**
 * Warm sessions: the platform starts their computer ahead of time, so that a new thread does not have to wait. Each bot
 * has at most one, requested when the bot is first used and again after a thread claims it.
 */

type PlatformApi = Pick<typeof cloudApi, "get" | "post">;

const CLAIM_WAITS_MS = 3000;
const RENEW_AFTER_MS = 5 * 60_000;
const KEEP_WARM_MS = 60 * 60_000;

const ready = new Map<string, CloudSession>();
const requested = new Map<string, Promise<void>>();
const lastUses = new Map<string, number>();
/** Ids of the sessions that this page has already claimed, so that a late response cannot offer them again. */
const claimed = new Set<string>();
/** Ids of the sessions that the platform may have assigned to a thread although its response was lost. */
const uncertain = new Set<string>();

/** Requests a warm session unless the bot has one. Never throws: without one, a new thread gets a regular session. */
function warmSessionForBot(bot: BotRecord, platform: PlatformApi = cloudApi, exclude?: string): Promise<void> {
  const id = botIdOf(bot);
  if (bot.project.experimental?.warm_sessions === false) return Promise.resolve();
  const inFlight = requested.get(id);
  if (inFlight) return inFlight;
  const before = ready.get(id);
  if (before && !usesBoatSandbox(bot)) return Promise.resolve();

  const request = requestWarmSession(id, platform, exclude)
    .then((session) => {
      const isStillWanted = !before || ready.get(id) === before;
      if (session && isStillWanted && !claimed.has(session.session_id)) ready.set(id, session);
    })
    .catch(ignored("without a warm session, a new thread gets a regular one"))
    .finally(() => requested.delete(id));
  requested.set(id, request);
  return request;
}

/**
 * Claims the bot's warm session for a new thread. Returns null if none is ready within `waitMs` or if the platform
 * rejects the claim. Throws if the platform may have assigned the session although its response was lost: creating a
 * regular session would then make two. The next call claims the same session again.
 */
export async function claimWarmSession(
  bot: BotRecord,
  agentName?: string,
  platform: PlatformApi = cloudApi,
  waitMs = CLAIM_WAITS_MS,
): Promise<CloudSession | null> {
  const id = botIdOf(bot);
  if (bot.project.experimental?.warm_sessions === false) return null;
  if (!ready.has(id)) await waitWithTimeout(waitMs, requested.get(id));
  const session = ready.get(id);
  if (!session) return null;
  ready.delete(id);
  claimed.add(session.session_id);

  const isForAnother = agentName && session.agent_name && session.agent_name !== agentName;
  try {
    const taken = isForAnother ? null : await postClaim(id, session, agentName, platform);
    warmSessionForBot(bot, platform, session.session_id);
    return taken;
  } catch (error) {
    claimed.delete(session.session_id);
    ready.set(id, session);
    throw error;
  }
}

/** Records that the user is using the bot, and requests a warm session for it if needed. */
export function noteBotUse(bot: BotRecord, platform: PlatformApi = cloudApi, now = Date.now()): void {
  const id = botIdOf(bot);
  const lastUse = lastUses.get(id);
  lastUses.set(id, now);
  if (lastUse === undefined || (usesBoatSandbox(bot) && now - lastUse > RENEW_AFTER_MS))
    warmSessionForBot(bot, platform);
}

/** Periodically renews the warm sessions that expire, for recently used bots. Returns a function that stops it. */
export function startWarmSessionKeeper(bots: () => readonly BotRecord[], platform: PlatformApi = cloudApi): () => void {
  const timer = setInterval(() => {
    const isInUse = (bot: BotRecord) => Date.now() - (lastUses.get(botIdOf(bot)) ?? 0) <= KEEP_WARM_MS;
    for (const bot of bots()) if (usesBoatSandbox(bot) && isInUse(bot)) warmSessionForBot(bot, platform);
  }, RENEW_AFTER_MS);
  return () => clearInterval(timer);
}

/** Whether the bot uses the experimental "boat" sandbox, whose warm sessions expire. */
function usesBoatSandbox(bot: BotRecord): boolean {
  return bot.project.experimental?.boat_sandbox === true;
}

async function requestWarmSession(
  projectId: string,
  platform: PlatformApi,
  exclude: string | undefined,
): Promise<CloudSession | undefined> {
  const body = exclude ? { exclude_session_id: exclude } : {};
  const response = await platform.post<{ session?: unknown } | undefined>(`/projects/${projectId}/sessions/warm`, body);
  return readSession(response?.session);
}

async function postClaim(
  projectId: string,
  { session_id }: CloudSession,
  agentName: string | undefined,
  platform: PlatformApi,
): Promise<CloudSession | null> {
  const body = { session_id, ...(agentName && { agent_name: agentName }) };
  const path = `/projects/${projectId}/sessions`;
  const session = await platform.post(`${path}/warm/claim`, body).then(readSession, async (error: unknown) => {
    if (mayHaveTakenEffect(error)) uncertain.add(session_id);
    if (!uncertain.has(session_id)) return undefined;
    const listed = readSessions(await platform.get(path)); // a warm session is not listed until it is claimed
    return listed.find((other) => other.session_id === session_id);
  });
  markSessionFresh(session?.session_id);
  return session ?? null;
}

function waitWithTimeout(limitMs: number, work: Promise<unknown> | undefined): Promise<unknown> {
  if (!work) return Promise.resolve();
  return Promise.race([work, new Promise((resolve) => setTimeout(resolve, limitMs))]);
}
