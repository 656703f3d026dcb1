import { z } from "zod";

/** The workspace's display name and the sign-in methods that it offers. */
export interface Environment {
  readonly label: string | undefined;
  readonly emailSignIn: boolean;
  readonly passwordSignIn: boolean;
}

const responseSchema = z.object({
  label: z.string().optional().catch(undefined),
  capabilities: z.object({ emailSignIn: z.unknown(), passwordSignIn: z.unknown() }).partial().catch({}),
});

/** Returns undefined if the request fails or the response is invalid. */
export async function readEnvironment(): Promise<Environment | undefined> {
  try {
    const response = await fetch("/.well-known/opennibbbot/environment");
    if (!response.ok) return undefined;
    const { label, capabilities } = responseSchema.parse(await response.json());
    return {
      label,
      emailSignIn: capabilities.emailSignIn === true,
      passwordSignIn: capabilities.passwordSignIn === true,
    };
  } catch {
    // Without an environment, the screen asks for an access token, which every host accepts.
    return undefined;
  }
}
