import { z } from "zod";

/** What the workspace calls itself, and which ways in it offers. */
export interface Environment {
  readonly label: string | undefined;
  readonly emailSignIn: boolean;
  readonly passwordSignIn: boolean;
}

const answerSchema = z.object({
  label: z.string().optional().catch(undefined),
  capabilities: z.object({ emailSignIn: z.unknown(), passwordSignIn: z.unknown() }).partial().catch({}),
});

/** Nothing when the workspace does not say. */
export async function readEnvironment(): Promise<Environment | undefined> {
  try {
    const response = await fetch("/.well-known/opennibbbot/environment");
    if (!response.ok) return undefined;
    const { label, capabilities } = answerSchema.parse(await response.json());
    return {
      label,
      emailSignIn: capabilities.emailSignIn === true,
      passwordSignIn: capabilities.passwordSignIn === true,
    };
  } catch {
    return undefined;
  }
}
