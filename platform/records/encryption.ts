import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { writeFileAtomically } from "@shared/files/atomic-write";

const IV_BYTES = 12;
const TAG_BYTES = 16;

/** Encrypts secret values before they go into a record. */
export interface Encryption {
  encrypt(text: string): string;
  decrypt(encrypted: string): string;
}

/** AES-256-GCM, with a key that is generated on first use and kept in the data folder, apart from the records. */
export function openEncryption(dataFolder: string): Encryption {
  const keyFile = join(dataFolder, "records.key");
  if (!existsSync(keyFile)) writeFileAtomically(keyFile, randomBytes(32));
  const key = readFileSync(keyFile);
  return {
    encrypt(text) {
      const iv = randomBytes(IV_BYTES);
      const cipher = createCipheriv("aes-256-gcm", key, iv);
      return Buffer.concat([iv, cipher.update(text, "utf8"), cipher.final(), cipher.getAuthTag()]).toString("base64");
    },
    decrypt(encrypted) {
      const bytes = Buffer.from(encrypted, "base64");
      const decipher = createDecipheriv("aes-256-gcm", key, bytes.subarray(0, IV_BYTES));
      decipher.setAuthTag(bytes.subarray(-TAG_BYTES));
      return Buffer.concat([decipher.update(bytes.subarray(IV_BYTES, -TAG_BYTES)), decipher.final()]).toString("utf8");
    },
  };
}
