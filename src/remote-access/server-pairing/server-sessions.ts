import { z } from "zod";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { AuthSession } from "@/lib/session/session-client";

/** "admin" may do everything, "client" only chat and answer approvals. */
export type PairingScope = "admin" | "client";

const pairingCodeSchema = z.object({
  code: z.string(),
  /** Missing if the server has no public address. */
  url: z.string().nullish(),
  /** What the user can do if there is no link. */
  hint: z.string().nullish(),
  /** In milliseconds since the epoch. */
  expiresAt: z.number(),
});

export type PairingCode = z.infer<typeof pairingCodeSchema>;

const serverSessionSchema = z.object({
  id: z.string(),
  label: z.string().catch(""),
  email: z.string().optional().catch(undefined),
  scopes: z.array(z.string()).catch([]),
  lastSeenAt: z.number().catch(0),
});

const serverSessionsSchema = z.object({
  sessions: z.array(serverSessionSchema).catch([]),
  /** The id of this page's session. */
  current: z.string().optional().catch(undefined),
});

export type ServerSession = z.infer<typeof serverSessionSchema>;

export function readServerSessions(response: unknown): z.infer<typeof serverSessionsSchema> {
  return serverSessionsSchema.safeParse(response).data ?? { sessions: [], current: undefined };
}

export async function createPairingCode(scope: PairingScope): Promise<PairingCode> {
  const scopes = scope === "admin" ? ["admin", "client"] : ["client"];
  const response = await fetchLocalApi("/api/auth/pairing", { method: "POST", json: { scopes } });
  const { data } = pairingCodeSchema.safeParse(response);
  if (!data) throw new Error("its answer holds no pairing code");
  return data;
}

export function endServerSession(id: string): Promise<unknown> {
  return fetchLocalApi(`/api/auth/sessions/${encodeURIComponent(id)}`, { method: "DELETE" });
}

export function canPairOthers(session: AuthSession | undefined): boolean {
  return session?.kind === "loopback" || (session?.kind === "session" && session.scopes.includes("admin"));
}

export function isChatOnlySession(session: AuthSession | undefined): boolean {
  return session?.kind === "session" && !session.scopes.includes("admin");
}

export function minutesLeft(time: number, now: number): number {
  return Math.max(0, Math.ceil((time - now) / 60_000));
}

export function sessionSeenText(time: number, now: number): string {
  const minutes = Math.max(0, Math.floor((now - time) / 60_000));
  if (minutes < 1) return translate("remote.serverPairing.justNow");
  if (minutes < 60) return translate("remote.serverPairing.minutesAgo", { minutes });
  if (minutes < 1440) return translate("remote.serverPairing.hoursAgo", { hours: Math.round(minutes / 60) });
  return translate("remote.serverPairing.daysAgo", { days: Math.round(minutes / 1440) });
}
