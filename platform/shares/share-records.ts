import { randomBytes } from "node:crypto";
import { z } from "zod";
import type { Thread } from "../projects/service";
import type { OpenCollection } from "../records/collection";

const shareSchema = z.object({
  shareId: z.string(),
  sessionId: z.string(),
  label: z.string(),
  /**
   * The shared site; null if the conversation is shared. `token` is only used for this share, so the link reveals no
   * other id.
   */
  site: z.object({ token: z.string(), port: z.number(), path: z.string() }).nullable(),
  mode: z.enum(["view", "interactive"]),
  createdAt: z.string(),
  expiresAt: z.string().nullable(),
  revokedAt: z.string().nullable(),
});

/** A public link to a thread's conversation or to one port of its computer. */
export type Share = z.infer<typeof shareSchema>;

interface NewShare extends Pick<Share, "sessionId" | "label" | "mode" | "expiresAt"> {
  readonly site?: { readonly port: number; readonly path: string };
}

export interface ShareRecords {
  ofSession(sessionId: string): Share[];
  byId(shareId: string): Share | undefined;
  byToken(token: string): Share | undefined;
  add(wanted: NewShare): Share;
  revoke(share: Share): void;
  /**
   * Returns the shared thread; undefined if the share was revoked or has expired, or if `findThread` no longer finds
   * the thread.
   */
  threadOf(share: Share): Thread | undefined;
}

export function openShareRecords(
  records: OpenCollection,
  findThread: (sessionId: string) => Thread | undefined,
): ShareRecords {
  const shares = records("public-shares", shareSchema);
  return {
    ofSession: (sessionId) => shares.values().filter((share) => share.sessionId === sessionId),
    byId: (shareId) => shares.get(shareId),
    byToken: (token) => shares.values().find(({ site }) => site?.token === token),
    add({ site, ...wanted }) {
      const share: Share = {
        ...wanted,
        shareId: crypto.randomUUID(),
        // Hex, because the token becomes part of a host name.
        site: site ? { ...site, token: randomBytes(16).toString("hex") } : null,
        createdAt: new Date().toISOString(),
        revokedAt: null,
      };
      shares.put(share.shareId, share);
      return share;
    },
    revoke(share) {
      shares.put(share.shareId, { ...share, revokedAt: share.revokedAt ?? new Date().toISOString() });
    },
    threadOf({ revokedAt, expiresAt, sessionId }) {
      const hasEnded = revokedAt !== null || (expiresAt !== null && Date.parse(expiresAt) <= Date.now());
      return hasEnded ? undefined : findThread(sessionId);
    },
  };
}
