import type { DesktopBridge } from "@shared/bridge";
import type { BackupSummary } from "@/backups/backup-records";
import type { CompanyBackupEntry, CompanyBackupState } from "@/backups/company/company-records";
import { desktopBridge } from "@/lib/bridge/bridge";

type Organization = NonNullable<DesktopBridge["organization"]>;
type CompanyBackups = NonNullable<DesktopBridge["companyBackups"]>;
type Progress = NonNullable<CompanyBackupState["progress"]>;

const STEP_MS = 700;
const MIB = 1024 ** 2;
const DAY_MS = 86_400_000;
const SIZE = 46 * MIB;

const UPLOAD: readonly Progress[] = [
  { phase: "exporting", bytesTransferred: 0, totalBytes: 0 },
  { phase: "reading", bytesTransferred: 0, totalBytes: 0 },
  ...transferSteps("uploading"),
  { phase: "completing", bytesTransferred: SIZE, totalBytes: SIZE },
];
const DOWNLOAD: readonly Progress[] = [
  ...transferSteps("downloading"),
  { phase: "validating", bytesTransferred: 0, totalBytes: 0 },
  { phase: "preparing", bytesTransferred: 0, totalBytes: 0 },
];

/**
 * Simulates the shell of a desktop that an organisation manages: the enrolment, and backups with progress. The real
 * shell supports neither.
 */
export class ScriptedCompany {
  #account = "mara@example.com";
  #state: CompanyBackupState = { busy: false, schedule: { enabled: false, status: "off" } };
  #transfer: AbortController | undefined;
  #backups: readonly CompanyBackupEntry[] = [
    entryOf({ age: 1, passwordRequired: false }),
    entryOf({ age: 9 }),
    { ...entryOf({ age: 0 }), status: "uploading" },
  ];
  readonly #organizationListeners = new Set<(state: unknown) => void>();
  readonly #listeners = new Set<(state: unknown) => void>();

  /** Installs the bridge. Keeps members that a test has already provided. */
  installBridge(): void {
    const bridge = desktopBridge();
    globalThis.vyr = {
      ...bridge,
      organization: bridge?.organization ?? this.#organization,
      companyBackups: bridge?.companyBackups ?? this.#companyBackups,
    };
  }

  /** Simulates that another member signs in on this computer. */
  switchAccount(): void {
    this.#account = this.#account.startsWith("mara") ? "noor@example.com" : "mara@example.com";
    for (const listener of this.#organizationListeners) listener(this.#enrolment());
  }

  readonly #enrolment = () => ({
    status: "connected",
    cloudBackups: true,
    organization: { id: "acme", name: "Acme" },
    email: this.#account,
    deviceId: "this-computer",
    expiresAt: Date.now() + DAY_MS,
  });

  readonly #organization: Organization = {
    state: async () => this.#enrolment(),
    refresh: async () => this.#enrolment(),
    begin: refuse,
    cancelEnrollment: refuse,
    disconnect: refuse,
    onState: subscribeTo(this.#organizationListeners),
  };

  readonly #companyBackups: CompanyBackups = {
    state: async () => this.#state,
    list: async () => ({
      backups: this.#backups,
      usedBytes: this.#backups.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0),
      limits: { ownerQuotaBytes: 5 * 1024 * MIB, retainedSnapshots: 7 },
    }),
    create: async () => {
      await this.#playSteps(UPLOAD);
      this.#backups = [entryOf({ age: 0, passwordRequired: false }), ...this.#backups];
      this.#pushState({ lastBackupAt: Date.now() });
    },
    configureSchedule: async (input) => {
      const enabled = "enabled" in input && input.enabled === true;
      const schedule = enabled
        ? ({ enabled, status: "waiting", nextBackupAt: Date.now() + DAY_MS } as const)
        : ({ enabled, status: "off" } as const);
      this.#pushState({ schedule });
      return this.#state;
    },
    prepareRestore: async (input) => {
      const entry = this.#backups.find(({ id }) => "id" in input && id === input.id);
      if (!entry) throw new Error("No such backup");
      await this.#playSteps(DOWNLOAD);
      return { id: crypto.randomUUID(), summary: SUMMARY };
    },
    restore: async () => this.#pushState({ pendingRestore: true }),
    delete: async (input) => {
      this.#backups = this.#backups.filter(({ id }) => !("id" in input && id === input.id));
    },
    cancel: async () => this.#transfer?.abort(),
    onState: subscribeTo(this.#listeners),
  };

  /** Emits the steps of a transfer one after another. Rejects if the user cancels it. */
  async #playSteps(steps: readonly Progress[]): Promise<void> {
    const transfer = new AbortController();
    this.#transfer = transfer;
    try {
      for (const progress of steps) {
        this.#pushState({ busy: true, progress });
        await new Promise((resolve) => setTimeout(resolve, STEP_MS));
        transfer.signal.throwIfAborted();
      }
    } finally {
      this.#pushState({ busy: false, progress: null });
    }
  }

  #pushState(changes: Partial<CompanyBackupState>): void {
    this.#state = { ...this.#state, ...changes };
    for (const listener of this.#listeners) listener(this.#state);
  }
}

const SUMMARY: BackupSummary = {
  createdAt: new Date(Date.now() - DAY_MS).toISOString(),
  appVersion: "0.9.0",
  bots: 6,
  groups: 1,
  threads: 41,
  messages: 1284,
  files: 312,
  bytes: 96_210_944,
  warnings: [],
  exclusions: ["Saved credentials", "Disks of remote virtual computers"],
};

function entryOf({ age, passwordRequired }: { age: number; passwordRequired?: boolean }): CompanyBackupEntry {
  const time = new Date(Date.now() - age * DAY_MS).toISOString();
  return {
    id: crypto.randomUUID(),
    status: "ready",
    createdAt: time,
    completedAt: time,
    sizeBytes: SIZE,
    appVersion: "0.9.0",
    ...(passwordRequired !== undefined && { passwordRequired }),
  };
}

function transferSteps(phase: "uploading" | "downloading"): readonly Progress[] {
  return [0.2, 0.6, 1].map((share) => ({ phase, bytesTransferred: SIZE * share, totalBytes: SIZE }));
}

function subscribeTo(listeners: Set<(state: unknown) => void>) {
  return (listener: (state: unknown) => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  };
}

async function refuse(): Promise<never> {
  throw new Error("This screen shows only the backups.");
}
