import { randomBytes } from "node:crypto";
import { z } from "zod";
import type { Platform } from "../platform";
import { sha256 } from "../records/sha256";

const LIFETIME_MS = 15 * 60_000;

const linkSchema = z.object({
  projectId: z.string(),
  app: z.string(),
  userId: z.string(),
  /** The label for the account. If it is empty, the page asks for one. */
  label: z.string(),
  /** SHA-256 of the secret in the link. */
  digest: z.string(),
  expiresAt: z.number(),
  isUsed: z.boolean(),
});

/** A link to the page on which a user connects an account of an app to a bot. */
export type ConnectionLink = z.infer<typeof linkSchema>;

type Starter = "app" | "bot";
type Wanted = Pick<ConnectionLink, "projectId" | "app" | "userId">;

/**
 * Each link works once, for fifteen minutes. A new link replaces the user's earlier one for the same bot and app. Links
 * created in the app and links created by the bot do not replace each other.
 */
export interface ConnectionLinks {
  /** Returns the page's URL. */
  create(wanted: Wanted & { readonly label: string }, starter: Starter): string;
  /** Returns undefined for a link that was used or replaced, or has expired. */
  find(secret: string): ConnectionLink | undefined;
  markUsed(link: ConnectionLink): void;
  /** Whether the latest link that the user created in the app has been used. */
  isLatestUsed(wanted: Wanted): boolean;
}

export function openConnectionLinks({ records, address }: Pick<Platform, "records" | "address">): ConnectionLinks {
  const links = records("connection-links", linkSchema);
  const idOf = ({ projectId, app, userId }: Wanted, starter: Starter) => `${projectId}/${app}/${userId}/${starter}`;
  return {
    create({ projectId, app, userId, label }, starter) {
      links.purge((_, { expiresAt }) => expiresAt < Date.now());
      const secret = randomBytes(24).toString("base64url");
      const link = { projectId, app, userId, label, digest: sha256(secret) };
      links.put(idOf(link, starter), { ...link, expiresAt: Date.now() + LIFETIME_MS, isUsed: false });
      return `${address}/connect/${secret}`;
    },
    find(secret) {
      const digest = sha256(secret);
      return links.values().find((link) => link.digest === digest && !link.isUsed && link.expiresAt > Date.now());
    },
    markUsed(link) {
      const starter = links.get(idOf(link, "app"))?.digest === link.digest ? "app" : "bot";
      links.put(idOf(link, starter), { ...link, isUsed: true });
    },
    isLatestUsed: (wanted) => links.get(idOf(wanted, "app"))?.isUsed ?? false,
  };
}
