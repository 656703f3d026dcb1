import { z } from "zod";

const backupSummarySchema = z.object({
  createdAt: z.union([z.string(), z.number()]),
  appVersion: z.string(),
  bots: z.number(),
  groups: z.number(),
  threads: z.number(),
  messages: z.number(),
  files: z.number(),
  /** The uncompressed size. */
  bytes: z.number(),
  warnings: z.array(z.string()).default([]),
  exclusions: z.array(z.string()).default([]),
});

export type BackupSummary = z.infer<typeof backupSummarySchema>;

/** A backup that was decrypted and checked. A request to restore it must contain its id. */
export interface ValidatedBackup {
  readonly id: string;
  readonly summary: BackupSummary;
}

export const validatedBackupSchema = z.object({ id: z.string().min(1), summary: backupSummarySchema });

/** The word that the user types to confirm a replacement. It is the same in every language. */
export const REPLACE_WORD = "REPLACE";

const MIN_PASSWORD_LENGTH = 12;
export const MAX_PASSWORD_LENGTH = 1024;

export function isValidBackupPassword({ length }: string): boolean {
  return length >= MIN_PASSWORD_LENGTH && length <= MAX_PASSWORD_LENGTH;
}

/** The HTML attributes of a backup's password field, both for creating and for opening the backup. */
export const PASSWORD_LIMITS = { required: true, minLength: MIN_PASSWORD_LENGTH, maxLength: MAX_PASSWORD_LENGTH };
