import { utf8Length } from "@/lib/text/utf8";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPut } from "@/orvane/backend/router/router";

const MAX_BYTES = 24_000;

interface StoredInstructions {
  readonly text: string;
  readonly updatedAt: string | null;
}

/** Keeps each team's shared instructions until the page closes. */
export function registerInstructionRoutes(): void {
  const stored = new Map<string, StoredInstructions>();
  const teamOf = (url: URL) => url.searchParams.get("section") ?? "";
  registerGet("/api/section-context", ({ url }) => {
    const instructions = stored.get(teamOf(url)) ?? { text: "", updatedAt: null };
    return jsonResponse({ ...instructions, maxBytes: MAX_BYTES });
  });
  registerPut("/api/section-context", async ({ url, body }) => {
    const text = String((await body()).text ?? "");
    if (utf8Length(text) > MAX_BYTES) throw new HttpError("These instructions are too long.", 413);
    const instructions = { text, updatedAt: new Date().toISOString() };
    stored.set(teamOf(url), instructions);
    return jsonResponse({ ...instructions, maxBytes: MAX_BYTES });
  });
}
