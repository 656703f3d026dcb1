import { randomBytes } from "node:crypto";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";
import { sha256 } from "../records/sha256";

const accessTokenSchema = z.object({
  tokenId: z.string(),
  userId: z.string(),
  name: z.string(),
  /** SHA-256 of the token. The token itself is shown once, at creation, and never stored. */
  digest: z.string(),
  beginning: z.string(),
  projectId: z.string().nullable(),
  createdAt: z.string(),
  expiresAt: z.string().nullable(),
});

export type AccessToken = z.infer<typeof accessTokenSchema>;

interface NewAccessToken {
  readonly name: string;
  readonly projectId?: string | undefined;
  readonly expiresAt?: string | undefined;
  readonly prefix?: string | undefined;
}

/** The personal access tokens of all users. */
export interface AccessTokens {
  create(userId: string, options: NewAccessToken): { token: string; record: AccessToken };
  find(token: string): AccessToken | undefined;
  ofUser(userId: string): AccessToken[];
  /** Returns false if the user has no such token. */
  revoke(userId: string, tokenId: string): boolean;
}

export function openAccessTokens(records: OpenCollection): AccessTokens {
  const tokens = records("access-tokens", accessTokenSchema);
  return {
    create(userId, { name, projectId, expiresAt, prefix = "orvane_pat" }) {
      const token = `${prefix}_${randomBytes(24).toString("base64url")}`;
      const record: AccessToken = {
        tokenId: crypto.randomUUID(),
        userId,
        name,
        digest: sha256(token),
        beginning: token.slice(0, prefix.length + 5),
        projectId: projectId ?? null,
        createdAt: new Date().toISOString(),
        expiresAt: expiresAt ?? null,
      };
      tokens.put(record.tokenId, record);
      return { token, record };
    },
    find(token) {
      const digest = sha256(token);
      const record = tokens.values().find((candidate) => candidate.digest === digest);
      const isExpired = record?.expiresAt && Date.parse(record.expiresAt) <= Date.now();
      return isExpired ? undefined : record;
    },
    ofUser: (userId) => tokens.values().filter((token) => token.userId === userId),
    revoke: (userId, tokenId) => tokens.get(tokenId)?.userId === userId && tokens.remove(tokenId),
  };
}
