import { ACCESS_KEY_PREFIX, PROJECT_KEY, type SessionResult } from "@shared/code/session";
import { z } from "zod";
import { appInfo, host } from "./host";
import { createAccessToken, listBots, readSession, revokeAccessToken } from "./platform";
import { pageState, updatePageState } from "./store";

const storedBot = z.object({ id: z.string(), name: z.string() });
const storedKey = z.object({ key: z.string(), tokenId: z.string(), userId: z.string() });

/** The maximum time that a sign-out waits for the platform to revoke a token. */
const REVOKE_WAIT_MS = 5000;

let queue: Promise<unknown> = Promise.resolve();

export async function loadAccount(): Promise<void> {
  const [session, bot] = await Promise.all([readSession(), readSecret(PROJECT_KEY, storedBot)]);
  updatePageState({ user: session?.user, bot: pageState().bot ?? bot });
  if (session) updatePageState({ bots: await listBots() });
}

/** Selects a bot. Creates an access token for it, and passes both to the daemon. */
export function chooseBot(id: string): Promise<void> {
  return runInOrder(async () => {
    const [bots, session] = await Promise.all([listBots(), readSession()]);
    const bot = bots.find((candidate) => candidate.id === id);
    if (!bot || !session) throw new Error("This account has no such bot.");
    if ((await readSecret(ACCESS_KEY_PREFIX + id, storedKey))?.userId !== session.user.id) {
      const { token, token_id: tokenId } = await createAccessToken(id);
      const made = { key: token, tokenId, userId: session.user.id };
      try {
        await host.invoke("orvane:secrets:set", ACCESS_KEY_PREFIX + id, made);
      } catch (error) {
        await revokeAccessToken(tokenId).catch((failure) => console.warn("Token not revoked:", failure));
        throw error;
      }
    }
    await host.invoke("orvane:secrets:set", PROJECT_KEY, bot);
    updatePageState({ bot, bots });
    await passSignInToDaemon();
  });
}

export function signInDaemon(): Promise<void> {
  return runInOrder(passSignInToDaemon);
}

/** Starts the sign-out of the main app, which then asks this page to run `clearSignIns`. */
export async function signOut(): Promise<void> {
  const { ok } = await host.invoke<SessionResult>("orvane-host:session", "signout");
  if (!ok) throw new Error("Couldn't sign out. Try again in a moment.");
}

/** Revokes and deletes the access tokens that this application created. Deletes a token even if revoking fails. */
export function clearSignIns(): Promise<void> {
  return runInOrder(async () => {
    for (const key of await host.invoke<string[]>("orvane:secrets:keys")) {
      const made = key.startsWith(ACCESS_KEY_PREFIX) && (await readSecret(key, storedKey));
      const revoked =
        made && revokeAccessToken(made.tokenId).catch((error) => console.warn("Token not revoked:", error));
      // Limit the wait, so that a slow platform does not delay the sign-out. The shell still completes the request.
      if (revoked) await Promise.race([revoked, new Promise((resolve) => setTimeout(resolve, REVOKE_WAIT_MS))]);
      await host.invoke("orvane:secrets:delete", key);
    }
    updatePageState({ bot: undefined });
    await passSignInToDaemon();
  });
}

/** Sends the stored sign-in to the daemon. If the daemon is not connected, it gets the sign-in when it connects. */
async function passSignInToDaemon(): Promise<void> {
  const [session, bot, { apiUrl }] = await Promise.all([readSession(), readSecret(PROJECT_KEY, storedBot), appInfo()]);
  const made = bot && (await readSecret(ACCESS_KEY_PREFIX + bot.id, storedKey));
  const { client } = pageState();
  if (!made || made.userId !== session?.user.id) await client?.invokePluginRpc("orvane", "session.clear", {});
  else {
    const signIn = {
      apiUrl,
      projectId: bot.id,
      pat: made.key,
      accessToken: session.accessToken,
      userEmail: session.user.email,
    };
    await client?.invokePluginRpc("orvane", "session.set", signIn);
  }
}

async function readSecret<Value>(key: string, schema: z.ZodType<Value>): Promise<Value | undefined> {
  return schema.safeParse(await host.invoke("orvane:secrets:get", key)).data;
}

/** Runs changes one at a time, so that a sign-out also deletes a token that is still being created. */
function runInOrder(change: () => Promise<void>): Promise<void> {
  const done = queue.then(change, change);
  queue = done;
  return done;
}
