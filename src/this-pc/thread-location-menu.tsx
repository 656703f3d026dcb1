import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { Cloud, Folder, FolderPlus, Monitor, Zap } from "lucide-react";
import { Suspense } from "react";
import { describeExecutionTarget } from "@/lib/computer/execution";
import { localConnectionStatus } from "@/lib/computer/this-pc-status";
import { lazy } from "@/lib/language/use-language";
import { Chip, Spinner, usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";
import { PlaceMenu } from "./place-menu";
import type { ThreadPlace } from "./use-thread-place";

const FolderMenu = lazy(async () => ({ default: (await import("./folder/folder-menu")).FolderMenu }));
const FastModeMenu = lazy(async () => ({ default: (await import("./fast-mode/fast-mode-menu")).FastModeMenu }));

const DISABLED_HINT = "Stop the current run to change where this thread works";
const ICON = "size-3.5 flex-none";

export interface ThreadLocationMenuProps {
  readonly botId: string;
  readonly place: ThreadPlace;
  /** Set while the bot is busy. */
  readonly disabled: boolean;
}

/**
 * Shows where a bot's thread works, and lets the user change it. Renders nothing where this computer cannot be used.
 */
export function ThreadLocationMenu({ botId, place, disabled }: ThreadLocationMenuProps) {
  const { status, execution, work } = place;
  const placeMenu = usePopover<HTMLButtonElement>();
  const folderMenu = usePopover("dialog");
  const fastMenu = usePopover("dialog");
  if (!status) return null;
  const { device, folder, here } = describeExecutionTarget(execution, status);
  const isOnThisPc = execution !== undefined && here && status.paired;
  const connection = localConnectionStatus(status) ?? "Connected";
  const isDisabled = disabled || work !== null;
  const computerHint = [execution?.deviceName || status.deviceName, here && connection].filter(Boolean).join(" · ");
  const placeHint = execution ? computerHint : "This thread works in its cloud computer";
  const PlaceMark = execution ? Monitor : Cloud;
  return (
    <div className="flex min-w-0 flex-wrap gap-0.5 pb-0.5 phone:[&>button]:h-8">
      <Chip
        icon={work === "connect" ? <Spinner className={ICON} /> : <PlaceMark className={ICON} />}
        title={disabled ? DISABLED_HINT : placeHint}
        disabled={isDisabled}
        {...placeMenu.trigger}
      >
        <span className="truncate">{device}</span>
        {isOnThisPc && (
          <span
            role="img"
            aria-label={connection}
            className={classNames("size-1.5 flex-none rounded-full", statusDotClass(status))}
          />
        )}
      </Chip>
      <PlaceMenu place={place} popover={placeMenu.popover} />
      {isOnThisPc && !folder && (
        <Chip
          icon={work === "folder" ? <Spinner className={ICON} /> : <FolderPlus className={ICON} />}
          title={disabled ? DISABLED_HINT : undefined}
          disabled={isDisabled}
          className="text-accent-text! font-medium"
          onClick={place.chooseFolder}
        >
          Choose folder
        </Chip>
      )}
      {isOnThisPc && folder && (
        <Chip
          icon={work === "folder" ? <Spinner className={ICON} /> : <Folder className={ICON} />}
          title={disabled ? DISABLED_HINT : execution.workingDirectory}
          disabled={isDisabled}
          {...folderMenu.trigger}
        >
          <span className="truncate">{folder}</span>
        </Chip>
      )}
      {isOnThisPc && status.fast && <FastChip status={status} trigger={fastMenu.trigger} />}
      <Suspense>
        {folderMenu.isOpen && <FolderMenu botId={botId} place={place} status={status} popover={folderMenu.popover} />}
        {fastMenu.isOpen && <FastModeMenu status={status} popover={fastMenu.popover} />}
      </Suspense>
    </div>
  );
}

function FastChip({
  status: { fast, currentAction },
  trigger,
}: {
  readonly status: LocalComputerStatus;
  readonly trigger: ReturnType<typeof usePopover<HTMLButtonElement>>["trigger"];
}) {
  const isOn = fast.configured && fast.enabled;
  const isWorking = isOn && currentAction?.label.startsWith("⚡");
  return (
    <Chip
      icon={<Zap className={classNames(ICON, isWorking && "animate-breathe")} />}
      title={fastModeHint(fast)}
      className={classNames(isOn && "text-accent-text!")}
      {...trigger}
    >
      {fastModeLabel(fast)}
    </Chip>
  );
}

function fastModeLabel({ configured, enabled }: LocalComputerStatus["fast"]): string {
  return configured && !enabled ? "Fast off" : "Fast";
}

function fastModeHint({ configured, enabled }: LocalComputerStatus["fast"]): string {
  if (!configured) return "Set up fast mode: the browser does whole jobs by itself";
  return enabled ? "Fast mode is on: the browser does whole jobs by itself" : "Fast mode is off";
}

function statusDotClass({ stopping, stopConfirmed, halted, connection }: LocalComputerStatus): string {
  if (stopping) return "animate-breathe bg-warning";
  if (stopConfirmed === false) return "bg-danger";
  if (halted) return "bg-warning";
  if (connection === "connected") return "bg-success";
  return connection === "connecting" ? "animate-breathe bg-ink-tertiary" : "bg-danger";
}
