import type { CallResult } from "@shared/code/daemon-protocol";
import { z } from "zod";

const sessionSchema = z.object({
  apiUrl: z.string(),
  projectId: z.string(),
  pat: z.string(),
  accessToken: z.string().nullish(),
  userEmail: z.string().nullish(),
});

export type PlatformSession = z.infer<typeof sessionSchema>;

/**
 * Stores the platform sign-in that clients pass to the daemon, in memory only. Clients call it as the plugin "orvane".
 */
export class PlatformSignIn {
  #session: PlatformSession | undefined;

  get session(): PlatformSession | undefined {
    return this.#session;
  }

  call(method: string, input: unknown): CallResult<"invokePluginRpc"> {
    if (method === "session.set") this.#session = sessionSchema.parse(input);
    else if (method === "session.clear") this.#session = undefined;
    else if (method !== "status") throw new Error(`The plugin has no method ${method}`);
    return { signedIn: this.#session !== undefined, projectId: this.#session?.projectId ?? null };
  }
}
