import { randomBytes } from "node:crypto";
import { z } from "zod";
import type { OpenCollection } from "../records/collection";
import { sha256 } from "../records/sha256";

const PREFIX = "qn_live_";

const keySchema = z.object({
  keyId: z.string(),
  userId: z.string(),
  /** SHA-256 of the key. */
  digest: z.string(),
  /** The last characters of the key, by which the user can recognise it. */
  ending: z.string(),
  createdAt: z.string(),
});

export type ServiceKey = z.infer<typeof keySchema>;

/** The API keys of the image service's accounts. A key is only shown when it is created. */
export interface ServiceKeys {
  ofUser(userId: string): ServiceKey[];
  create(userId: string): string;
  revoke(userId: string, keyId: string): void;
  /** Returns undefined for a key that was revoked or never existed. */
  find(key: string): ServiceKey | undefined;
}

export function openServiceKeys(records: OpenCollection): ServiceKeys {
  const keys = records("image-service-keys", keySchema);
  return {
    ofUser: (userId) => keys.values().filter((key) => key.userId === userId),
    create(userId) {
      const key = PREFIX + randomBytes(18).toString("base64url");
      const keyId = crypto.randomUUID();
      const createdAt = new Date().toISOString();
      keys.put(keyId, { keyId, userId, digest: sha256(key), ending: key.slice(-4), createdAt });
      return key;
    },
    revoke(userId, keyId) {
      if (keys.get(keyId)?.userId === userId) keys.remove(keyId);
    },
    find(key) {
      const digest = sha256(key);
      return keys.values().find((known) => known.digest === digest);
    },
  };
}
