import { z } from "zod";
import { QUIET, sdkRest } from "../rest/rest";
import { markSessionFresh } from "./fresh-sessions";

const sessionSchema = z.object({ session_id: z.string() });
const warmSchema = z.object({ reused: z.boolean().nullish(), session: sessionSchema });

export function listSessions(project: string, { scope }: { readonly scope?: string } = {}): Promise<unknown> {
  return sdkRest.get(`/projects/${project}/sessions`, { query: { scope: scope === "visible" ? undefined : scope } });
}

export async function createSession(project: string, session: object = {}): Promise<unknown> {
  const response = await sdkRest.post(`/projects/${project}/sessions`, session);
  if (!("initial_prompt" in session && session.initial_prompt)) markSessionFresh(idOf(response));
  return response;
}

/** Requests a warm session, whose computer is started before a thread needs it. */
export async function ensureWarm(project: string): Promise<unknown> {
  const response = await sdkRest.post(`/projects/${project}/sessions/warm`, {}, QUIET);
  const warm = warmSchema.safeParse(response).data;
  if (warm && !warm.reused) markSessionFresh(warm.session.session_id);
  return response;
}

/** Assigns a warm session to a thread. */
export async function claimWarm(project: string, claim: object): Promise<unknown> {
  const response = await sdkRest.post(`/projects/${project}/sessions/warm/claim`, claim, QUIET);
  markSessionFresh(idOf(response));
  return response;
}

function idOf(response: unknown): string | undefined {
  return sessionSchema.safeParse(response).data?.session_id;
}
