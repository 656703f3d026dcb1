import { CloudUpload, RotateCw } from "lucide-react";
import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { formatDateTime } from "@/lib/time/clock-time";
import { Button, ErrorLine, LoadingRows, SettingsCard, SwitchRow } from "@/ui";
import { RestartNotice } from "../restart-notice";
import { backupEntryDate, formatBackupBytes } from "./backup-texts";
import { type CompanyBackupChoice, CompanyBackupDialog } from "./company-backup-dialog";
import type { CompanyBackupsBridge } from "./company-backups-bridge";
import type {
  CompanyBackupEntry,
  CompanyBackupList,
  CompanyBackupState,
  OrganizationConnection,
} from "./company-records";
import { TransferProgress } from "./transfer-progress";
import { useCompanyAction } from "./use-company-action";
import { useCompanyBackups } from "./use-company-backups";

/** Sent to the shell when the user has ticked the consent to daily uploads. The shell checks the exact text. */
const SCHEDULE_CONSENT = "BACK UP THIS WORKSPACE DAILY";

interface CompanyBackupsCardProps {
  readonly connection: OrganizationConnection;
  readonly bridge: CompanyBackupsBridge;
}

/** The encrypted copies of this workspace that an organisation keeps for one of its members. */
export function CompanyBackupsCard({ connection, bridge }: CompanyBackupsCardProps) {
  const { state, list, isLoading, hasLoadFailed, load, request } = useCompanyBackups(bridge);
  const action = useCompanyAction();
  const [choice, setChoice] = useState<CompanyBackupChoice>();
  const [hasReplaced, setReplaced] = useState(false);
  const createButton = useRef<HTMLButtonElement>(null);
  const isStaged = hasReplaced || !!state?.pendingRestore;
  const isBlocked = !!action.running || !state || !!state.busy || isStaged;

  function open(next: CompanyBackupChoice) {
    if (isBlocked) return;
    action.clearError();
    setChoice(next);
  }
  function refresh() {
    action.clearError();
    void load();
  }
  const { configureSchedule } = bridge;
  function setCompanyBackupSchedule(enabled: boolean) {
    if (!configureSchedule) return;
    const input = enabled ? { enabled, confirmation: SCHEDULE_CONSENT } : { enabled };
    action.run(
      "schedule",
      "companyBackup.scheduleFailed",
      () => request(() => configureSchedule(input)),
      () => setChoice(undefined),
    );
  }

  const feedback = (
    <>
      {(state?.busy || action.running) && (
        <TransferProgress state={state} isRestoring={action.running === "restore"} onCancel={bridge.cancel} />
      )}
      <ErrorLine text={action.error || state?.message || ""} />
    </>
  );
  return (
    <SettingsCard
      title={translate("companyBackup.title")}
      subtitle={translate("companyBackup.account", {
        organization: connection.organization.name,
        email: connection.email,
      })}
    >
      <div className="grid gap-4">
        <p className="max-w-prose text-ink-secondary">{translate("companyBackup.managedScope")}</p>
        {configureSchedule && state?.schedule && (
          <DailyBackup
            schedule={state.schedule}
            isDisabled={!!action.running || (!state.schedule.enabled && isBlocked)}
            onChange={(isEnabled) => (isEnabled ? open({ kind: "schedule" }) : setCompanyBackupSchedule(false))}
          />
        )}
        {/* Behind an open dialog, the notice could not take focus. */}
        {isStaged && !choice ? (
          <RestartNotice />
        ) : (
          <>
            <div className="flex flex-wrap gap-2">
              <Button
                ref={createButton}
                variant="accent"
                size="large"
                icon={<CloudUpload />}
                disabled={isBlocked}
                onClick={() => open({ kind: "create" })}
              >
                {translate("companyBackup.create")}
              </Button>
              <Button
                size="large"
                icon={<RotateCw />}
                disabled={!!action.running || !!state?.busy || isLoading}
                onClick={refresh}
              >
                {translate("companyBackup.refresh")}
              </Button>
            </div>
            {isLoading && <LoadingRows label={translate("companyBackup.loading")} />}
            {list && <BackupList list={list} isBlocked={isBlocked} onChoose={open} nextFocus={createButton} />}
          </>
        )}
        {!choice && feedback}
        {hasLoadFailed && !action.error && <ErrorLine text={translate("companyBackup.loadFailed")} />}
      </div>
      {choice && (
        <CompanyBackupDialog
          choice={choice}
          connection={connection}
          bridge={bridge}
          action={action}
          isStaged={isStaged}
          isBlocked={isBlocked}
          onSchedule={() => setCompanyBackupSchedule(true)}
          onClose={() => setChoice(undefined)}
          onListChange={() => void load()}
          onReplace={() => setReplaced(true)}
          feedback={feedback}
        />
      )}
    </SettingsCard>
  );
}

interface DailyBackupProps {
  readonly schedule: NonNullable<CompanyBackupState["schedule"]>;
  readonly isDisabled: boolean;
  readonly onChange: (isEnabled: boolean) => void;
}

function DailyBackup({ schedule, isDisabled, onChange }: DailyBackupProps) {
  const { enabled, status, nextBackupAt, lastBackupAt, message } = schedule;
  const lines = [
    status && translate(`companyBackup.scheduleStatus.${status}`),
    enabled &&
      typeof nextBackupAt === "number" &&
      translate("companyBackup.nextBackup", { date: formatDateTime(nextBackupAt) }),
    typeof lastBackupAt === "number" &&
      translate("companyBackup.lastScheduledBackup", { date: formatDateTime(lastBackupAt) }),
    message,
  ].filter((line): line is string => !!line);
  return (
    <div className="border-y py-3">
      <SwitchRow
        title={translate("companyBackup.daily")}
        subtitle={translate("companyBackup.scheduleHelp")}
        checked={enabled}
        disabled={isDisabled}
        onClick={() => onChange(!enabled)}
      />
      <div role="status" className="mt-2 text-sm">
        {lines.map((line, index) => (
          <p key={line} className={index > 0 ? "text-ink-secondary" : undefined}>
            {line}
          </p>
        ))}
      </div>
    </div>
  );
}

interface BackupListProps {
  readonly list: CompanyBackupList;
  readonly isBlocked: boolean;
  readonly onChoose: (choice: CompanyBackupChoice) => void;
  /** Gets keyboard focus when the row that has it is deleted. */
  readonly nextFocus: RefObject<HTMLElement | null>;
}

function BackupList({ list, ...rowProps }: BackupListProps) {
  const { backups, usedBytes, limits } = list;
  const ready = backups.filter(({ status }) => status === "ready");
  const unfinished = backups.length - ready.length;
  return (
    <div>
      <p className="text-ink-secondary text-sm">
        {translate("companyBackup.quota", {
          used: formatBackupBytes(usedBytes),
          total: formatBackupBytes(limits.ownerQuotaBytes),
          count: limits.retainedSnapshots,
        })}
      </p>
      {unfinished > 0 && (
        <p className="mt-1 text-ink-secondary text-sm">{translate("companyBackup.pending", { count: unfinished })}</p>
      )}
      {ready.length === 0 ? (
        <p className="mt-3 text-ink-secondary">{translate("companyBackup.empty")}</p>
      ) : (
        <ul className="mt-3">
          {ready.map((entry) => (
            <BackupRow key={entry.id} entry={entry} {...rowProps} />
          ))}
        </ul>
      )}
    </div>
  );
}

interface BackupRowProps extends Omit<BackupListProps, "list"> {
  readonly entry: CompanyBackupEntry;
}

function BackupRow({ entry, isBlocked, onChoose, nextFocus }: BackupRowProps) {
  const row = useRef<HTMLLIElement>(null);
  useLayoutEffect(
    () => () => {
      if (row.current?.contains(document.activeElement)) nextFocus.current?.focus();
    },
    [nextFocus],
  );
  const facts = [formatBackupBytes(entry.sizeBytes), entry.appVersion].filter((fact) => !!fact);
  return (
    <li ref={row} className="flex flex-wrap items-center gap-x-4 gap-y-2 border-t py-3 last:pb-0">
      <div className="min-w-40 flex-1">
        <p className="font-medium">{backupEntryDate(entry)}</p>
        <p className="text-ink-secondary text-sm">{facts.join(" · ")}</p>
        <p className="fact wrap-anywhere text-ink-secondary text-xs!">{entry.id}</p>
      </div>
      <div className="flex flex-wrap gap-2">
        <Button disabled={isBlocked} onClick={() => onChoose({ kind: "restore", entry })}>
          {translate("companyBackup.restore")}
        </Button>
        <Button variant="plain" disabled={isBlocked} onClick={() => onChoose({ kind: "delete", entry })}>
          {translate("companyBackup.delete")}
        </Button>
      </div>
    </li>
  );
}
