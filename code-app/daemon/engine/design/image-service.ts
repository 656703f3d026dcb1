import { ignored } from "@shared/errors/ignored";
import { z } from "zod";
import type { PlatformSession } from "../../platform-sign-in";

const failureSchema = z.object({ code: z.string().catch(""), message: z.string().catch("") });

/** Generates an image with the project's image service. Resolves to null if the project has not connected it. */
export async function requestImage(
  session: PlatformSession | undefined,
  description: string,
  signal: AbortSignal,
): Promise<Buffer | null> {
  if (!session) return null;
  const api = `${session.apiUrl.replace(/\/+$/, "").replace(/\/v1$/i, "")}/v1`;
  const failUnreachable = (cause: unknown) => {
    signal.throwIfAborted();
    throw new Error("Orvane can't be reached. Check your connection, then try again.", { cause });
  };
  const response = await fetch(`${api}/projects/${session.projectId}/channels/quarnel/images`, {
    method: "POST",
    headers: { authorization: `Bearer ${session.pat}`, "content-type": "application/json" },
    body: JSON.stringify({ description }),
    signal,
  }).catch(failUnreachable);
  if (response.ok) return Buffer.from(await response.arrayBuffer().catch(failUnreachable));
  const { code, message } = failureSchema.parse(
    await response.json().catch(ignored("the status alone says how it ended", {})),
  );
  if (code === "quarnel_not_connected") return null;
  throw new Error(message || `Quarnel answered ${response.status}`);
}
