import { randomUUID } from "node:crypto";
import { type Context, Hono } from "hono";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import { openLibrary } from "../agent/library/library";
import type { Installations } from "../channels/installations";
import type { Platform, Service } from "../platform";
import type { InProject } from "../projects/project-routes";
import { jsonBody } from "../server/json-body";
import { limitBody } from "../server/limit-bodies";
import { type CallSettings, readCallSettings } from "./call-settings";
import type { Connection } from "./connection";
import picture from "./player/picture.svg?raw";
import page from "./player/player.html?raw";
import script from "./player/player.js?raw";
import type { Tools } from "./responses";

const PATH = "/projects/:projectId/channels/sonvik";
const HOST = "live-voice.localhost";
/** How long a player's URL stays valid before its call starts. */
const PLAYER_MAX_MS = 10 * 60_000;
const FAULT_CHECK_MS = 200;
/** The limit for requests to the player's site. The platform's own limits do not apply to other host names. */
const PLAYER_BYTES_MAX = 4 * 1024 * 1024;

const player = z.object({ session_id: z.string() });
const offer = z.object({ session_id: z.string(), sdp: z.string(), instructions: z.string() });
const playerOffer = offer.omit({ session_id: true });
const endedTurns = z.object({ turns: z.array(z.unknown()) });

/**
 * A stand-in for the live-voice service. Calls use either its player page, which has its own host name, or a direct
 * session. Both use the same kind of WebRTC connection; only the player's has tools.
 */
export function openLiveVoice({ address, faults }: Platform, installations: Installations): Service {
  const origin = `http://${HOST}:${new URL(address).port}`;
  const tools: Tools = { search: openLibrary(address).search, pictureUrl: `${origin}/picture.svg` };
  /** The settings of calls whose player has not started yet, by the secret in the player's URL. */
  const players = new Map<string, CallSettings>();
  const calls = new Map<string, Connection>();
  const api = new Hono<InProject>();

  api.post(`${PATH}/player`, jsonBody(player), (context) => {
    const settings = settingsOf(context);
    // Respond with null instead of 404, which browsers log as an error: the app sends this request before it knows
    // whether a key exists.
    if (!settings) return context.json(null);
    const id = randomUUID();
    players.set(id, settings);
    setTimeout(() => players.delete(id), PLAYER_MAX_MS).unref();
    return context.json({ url: `${origin}/calls/${id}` });
  });

  api.post(`${PATH}/live`, jsonBody(offer), async (context) => {
    const settings = settingsOf(context);
    if (!settings) return context.json({ message: "Sonvik is not connected to this bot" }, 404);
    const { sdp, instructions } = context.req.valid("json");
    const { id, answer } = await connect(sdp, instructions, settings);
    // Without `settings` in the response, the app uses those of the installation.
    return context.json({ sdp: answer, sonvik_session_id: id });
  });

  // The hosted service stores the turns in its history. The stand-in discards them.
  api.post(`${PATH}/live/:callId/turns`, jsonBody(endedTurns), (context) => context.json({}));

  const site = new Hono().use(faults.middleware, limitBody(PLAYER_BYTES_MAX));
  site.get("/picture.svg", (context) => context.body(picture, 200, { "content-type": "image/svg+xml" }));
  site.get("/player.js", (context) => context.body(script, 200, { "content-type": "text/javascript" }));
  site.get("/calls/:id", (context) => {
    if (!players.has(context.req.param("id"))) return context.text("This call is over.", 404);
    // Allow every site to frame the page, because its URL is secret and valid for one call only.
    const headers = { "content-security-policy": "frame-ancestors *" };
    return context.html(faults.inForce.playerNeverReady ? "" : page, 200, headers);
  });
  site.post("/calls/:id/session", jsonBody(playerOffer), async (context) => {
    const id = context.req.param("id");
    const settings = players.get(id);
    if (!settings) return context.json({ message: "This call is over." }, 404);
    players.delete(id);
    const { sdp, instructions } = context.req.valid("json");
    const { answer } = await connect(sdp, instructions, settings, tools);
    return context.json({ sdp: answer, isPushToTalk: settings.isPushToTalk });
  });

  /** The timer that injects connection faults. It runs only during calls. */
  let dropping: NodeJS.Timeout | undefined;
  return {
    api: new Hono<SignedIn>().route("/", api),
    handlerForHost: (name) => (name === HOST ? (request) => site.fetch(request) : undefined),
    stop() {
      clearInterval(dropping);
      closeAll();
    },
  };

  async function connect(sdp: string, instructions: string, settings: CallSettings, callTools?: Tools) {
    const { openConnection } = await import("./connection");
    const id = randomUUID();
    const options = { instructions, settings, tools: callTools };
    const connection = await openConnection(sdp, options, () => {
      calls.delete(id);
      if (calls.size > 0) return;
      clearInterval(dropping);
      dropping = undefined;
    });
    calls.set(id, connection);
    dropping ??= setInterval(() => faults.inForce.dropCalls && closeAll(), FAULT_CHECK_MS);
    return { id, answer: connection.answer };
  }

  function closeAll(): void {
    for (const connection of calls.values()) connection.close();
  }

  /** Returns the call settings of the bot; undefined if it has no API key. */
  function settingsOf({ var: { project } }: Context<InProject>): CallSettings | undefined {
    const installation = installations.find(project.projectId, "sonvik");
    return installation && readCallSettings(installation.settings);
  }
}
