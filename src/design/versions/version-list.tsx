import type { DesignVersion } from "@shared/bridge/design";
import { useId } from "react";
import { formatClockTime } from "@/lib/time/clock-time";
import { LoadingRows } from "@/ui";
import { classNames } from "@/ui/class-names";
import { groupVersionsByDay, type VersionDay, versionChangeSummary, versionTitle } from "./version-texts";

interface VersionListProps {
  /** The versions; null while they are loading. */
  readonly versions: readonly DesignVersion[] | null;
  readonly selectedId: string | undefined;
  readonly onSelect: (version: DesignVersion) => void;
}

export function VersionList({ versions, selectedId, onSelect }: VersionListProps) {
  if (!versions) {
    return (
      <div className="px-4">
        <LoadingRows label="Loading versions…" />
      </div>
    );
  }
  if (versions.length === 0) {
    return (
      <p className="px-4 py-3 text-ink-secondary">
        No versions yet. One is saved after each agent turn, every few minutes while you edit, and whenever you save
        one.
      </p>
    );
  }
  return (
    <div className="min-h-0 flex-1 overflow-y-auto px-2 pb-3">
      {groupVersionsByDay(versions, Date.now()).map((day) => (
        <DayOfVersions key={day.versions[0]?.id} day={day} selectedId={selectedId} onSelect={onSelect} />
      ))}
    </div>
  );
}

function DayOfVersions({
  day,
  selectedId,
  onSelect,
}: Omit<VersionListProps, "versions"> & { readonly day: VersionDay }) {
  const labelId = useId();
  return (
    <section aria-labelledby={labelId}>
      <h3 id={labelId} className="sticky top-0 bg-panel px-2 pt-3 pb-1 font-medium text-ink-secondary text-sm">
        {day.label}
      </h3>
      {day.versions.map((version) => (
        <button
          key={version.id}
          type="button"
          aria-pressed={version.id === selectedId}
          className="w-full rounded-md px-2 py-1.5 text-start transition-colors hover:bg-raised aria-pressed:bg-raised"
          onClick={() => onSelect(version)}
        >
          <span className="flex items-baseline gap-2">
            <span className={classNames("min-w-0 flex-1 truncate", version.kind === "named" && "font-semibold")}>
              {versionTitle(version)}
            </span>
            <time
              dateTime={new Date(version.at).toISOString()}
              className="flex-none text-ink-secondary text-sm tabular-nums"
            >
              {formatClockTime(version.at)}
            </time>
          </span>
          {versionChangeSummary(version.changes).map((line) => (
            <span key={line} className="wrap-anywhere block text-ink-secondary text-sm">
              {line}
            </span>
          ))}
        </button>
      ))}
    </section>
  );
}
