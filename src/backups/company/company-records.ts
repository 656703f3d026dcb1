import { z } from "zod";
import { validatedBackupSchema } from "../backup-records";

const time = z.number().nullish();

const PHASES = [
  "exporting",
  "reading",
  "uploading",
  "completing",
  "downloading",
  "validating",
  "preparing",
  "ready",
] as const;

const SCHEDULE_STATUSES = ["off", "waiting", "running", "paused", "error"] as const;

export const companyBackupStateSchema = z.object({
  /** Whether a transfer is running. */
  busy: z.boolean().optional(),
  /** Whether a replacement is staged and waits for a restart. */
  pendingRestore: z.boolean().optional(),
  message: z.string().nullish(),
  progress: z
    .object({
      /** Null for a phase that this version does not know. */
      phase: z.enum(PHASES).nullable().catch(null),
      bytesTransferred: z.number().default(0),
      totalBytes: z.number().default(0),
    })
    .nullish(),
  lastBackupAt: time,
  schedule: z
    .object({
      enabled: z.boolean(),
      status: z.enum(SCHEDULE_STATUSES).nullable().catch(null),
      nextBackupAt: time,
      lastBackupAt: time,
      message: z.string().nullish(),
    })
    .nullish(),
});

export type CompanyBackupState = z.infer<typeof companyBackupStateSchema>;

const entrySchema = z.object({
  id: z.string(),
  /** "ready" for a completed backup; anything else is an unfinished upload or clean-up. */
  status: z.string(),
  createdAt: z.union([z.string(), z.number()]).nullish(),
  completedAt: z.union([z.string(), z.number()]).nullish(),
  sizeBytes: z.number(),
  appVersion: z.string().nullish(),
  /** Missing if a password is required. */
  passwordRequired: z.boolean().optional(),
});

export type CompanyBackupEntry = z.infer<typeof entrySchema>;

export const companyBackupListSchema = z.object({
  backups: z.array(entrySchema),
  usedBytes: z.number(),
  limits: z.object({ ownerQuotaBytes: z.number(), retainedSnapshots: z.number() }),
});

export type CompanyBackupList = z.infer<typeof companyBackupListSchema>;

export const preparedRestoreSchema = validatedBackupSchema;

/** A backup that the shell has downloaded and checked, so that it can replace the workspace. */
export type PreparedRestore = z.infer<typeof preparedRestoreSchema>;

/** The parts of the organisation's state that decide whether its members can use cloud backups. */
export const organizationConnectionSchema = z.object({
  status: z.literal("connected"),
  cloudBackups: z.literal(true),
  organization: z.object({ id: z.string().min(1), name: z.string().refine((name) => name.trim() !== "") }),
  email: z.string().min(1),
  deviceId: z.string().nullish(),
});

export type OrganizationConnection = z.infer<typeof organizationConnectionSchema>;
