import type { DaemonClient } from "@shared/code/daemon-client";
import { ACCESS_KEY_PREFIX, type CodeSession, codeSessionSchema, PROJECT_KEY, SESSION_KEY } from "@shared/code/session";
import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";

/** The platform sign-in that the daemon needs for the product's own engines. */
interface DaemonSignIn {
  readonly apiUrl: string;
  readonly projectId: string;
  readonly pat: string;
  readonly accessToken: string;
  readonly userEmail: string;
}

interface SignInSource {
  /** Code mode's secrets. */
  readonly secrets: { get(key: string): Promise<unknown> };
  readonly apiUrl: () => Promise<string>;
}

const projectSchema = z.object({ id: z.string() });
const accessKeySchema = z.object({ key: z.string().min(1), userId: z.string() });

/** Resolves to undefined until the user has chosen a bot on this computer in code mode. */
export async function readSignIn({ secrets, apiUrl }: SignInSource): Promise<DaemonSignIn | undefined> {
  const session: CodeSession | undefined = codeSessionSchema.safeParse(await secrets.get(SESSION_KEY)).data;
  const projectId = projectSchema.safeParse(await secrets.get(PROJECT_KEY)).data?.id;
  if (!session?.accessToken || !projectId) return undefined;
  const access = accessKeySchema.safeParse(await secrets.get(ACCESS_KEY_PREFIX + projectId)).data;
  if (access?.userId !== session.user.id) return undefined;
  const { accessToken, user } = session;
  return { apiUrl: await apiUrl(), projectId, pat: access.key, accessToken, userEmail: user.email };
}

/**
 * Returns a function that passes the sign-in to the daemon, which keeps it in memory only. The code application's page
 * does that too, but design mode works without that page. Never rejects: engines that need no sign-in work without it.
 */
export function createSignInHandover(
  read: () => Promise<DaemonSignIn | undefined>,
  log: (text: string) => void,
): (daemon: DaemonClient) => Promise<void> {
  /** A fingerprint of the last sign-in that was passed on, which avoids storing its secrets. */
  let handedOver = "";

  return async (daemon) => {
    try {
      const signIn = await read();
      if (!signIn) return;
      const fingerprint = [signIn.projectId, signIn.pat.slice(-8), signIn.accessToken.slice(-16)].join("|");
      if (fingerprint === handedOver) {
        const status = await daemon.invokePluginRpc("orvane", "status", {});
        if (status.signedIn && status.projectId === signIn.projectId) return;
      }
      await daemon.invokePluginRpc("orvane", "session.set", signIn);
      handedOver = fingerprint;
    } catch (error) {
      log(`[design] could not hand the Orvane sign-in to Orvane Code: ${reasonOf(error)}`);
    }
  };
}
