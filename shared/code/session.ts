import { z } from "zod";

/**
 * The main page's sign-in state. "unknown" means that a sign-in is stored but the platform could not be reached to
 * check it.
 */
export const AUTH_STATES = ["signed-in", "signed-out", "needs-email", "unknown"] as const;

export type AuthState = (typeof AUTH_STATES)[number];

export const SESSION_KEY = "orvane.session";
export const PROJECT_KEY = "orvane.project";
/** The prefix of the key under which a project's access token is stored; the project id follows it. */
export const ACCESS_KEY_PREFIX = "orvane.pat.";

/** The main page's session, in the format that the code application expects. `expiresAt` is in milliseconds. */
export const codeSessionSchema = z.object({
  v: z.literal(1),
  accessToken: z.string(),
  refreshToken: z.string(),
  expiresAt: z.number(),
  user: z.object({ id: z.string(), email: z.string() }),
});

export type CodeSession = z.infer<typeof codeSessionSchema>;

export type SessionResult =
  { readonly ok: true; readonly session?: CodeSession } | { readonly ok: false; readonly kind: "rejected" | "network" };
