import { isDeepEqual } from "@shared/values/deep-equal";
import { isRecord } from "@shared/values/is-record";
import { Hono } from "hono";
import { z } from "zod";
import type { SignedIn } from "../accounts/signed-in";
import type { Platform, Service } from "../platform";
import { jsonBody } from "../server/json-body";

const documentSchema = z.object({ userId: z.string(), key: z.string(), value: z.unknown(), version: z.number() });

const change = z.object({ value: z.unknown(), base_version: z.number().int().min(0) });

/** Maximum number of documents per user. All are kept in memory; the app uses two. */
const DOCUMENTS_MAX = 4;

/** Documents shared between a user's devices. Each is stored verbatim, and a write must name the current version. */
export function openClientState({ records }: Platform): Service {
  const documents = records("client-state", documentSchema);
  const api = new Hono<SignedIn>();

  const documentsOf = (user: string) => documents.values().filter(({ userId }) => userId === user);

  api.get("/me/client-state", (context) => {
    const own = documentsOf(context.var.user.userId);
    return context.json({ items: Object.fromEntries(own.map(({ key, value, version }) => [key, { value, version }])) });
  });

  api.put("/me/client-state/:key{[a-z][a-z0-9-]*}", jsonBody(change), (context) => {
    const { userId } = context.var.user;
    const key = context.req.param("key");
    const id = `${userId}/${key}`;
    const { value, base_version: base } = context.req.valid("json");
    const current = documents.get(id)?.version ?? 0;
    if (base !== current) return context.json({ message: "Another device wrote since", code: "version_conflict" }, 409);
    if (current === 0 && documentsOf(userId).length >= DOCUMENTS_MAX)
      return context.json({ message: `A user can have ${DOCUMENTS_MAX} documents`, code: "too_many_documents" }, 413);
    const version = current + 1;
    documents.put(id, { userId, key, value, version });
    return context.json({ version });
  });

  return {
    api,
    removeReferences(erased) {
      for (const document of documents.values()) {
        const value = withoutKeys(document.value, erased);
        if (isDeepEqual(value, document.value)) continue;
        documents.put(`${document.userId}/${document.key}`, { ...document, value, version: document.version + 1 });
      }
    },
  };
}

/** Removes all entries that belong to one of the ids: their key is the id, or starts with the id and a slash. */
function withoutKeys(value: unknown, ids: ReadonlySet<unknown>): unknown {
  if (Array.isArray(value)) return value.map((item) => withoutKeys(item, ids));
  if (!isRecord(value)) return value;
  const kept = Object.entries(value).filter(([key]) => !ids.has(key.split("/")[0]));
  return Object.fromEntries(kept.map(([key, item]) => [key, withoutKeys(item, ids)]));
}
