import { Clock, Folder, HardDrive, House, type LucideIcon } from "lucide-react";
import type { DesktopFolder } from "../activity/timeline";
import type { FilePlace } from "../desktop/desktop-state";

const HEADING = "px-2 pt-2.5 pb-0.5 font-semibold text-ink-secondary text-xs";
const ROW = "flex h-7 w-full items-center gap-2 rounded-sm px-2";

interface PlacesProps {
  readonly place: FilePlace;
  readonly folders: readonly DesktopFolder[];
  readonly botName: string;
  readonly onChoose: (place: FilePlace) => void;
}

/** The file manager's side bar. */
export function Places({ place, folders, botName, onChoose }: PlacesProps) {
  const renderEntry = (target: FilePlace, label: string, Icon: LucideIcon) => (
    <button
      key={target}
      type="button"
      aria-pressed={target === place}
      className={`${ROW} -outline-offset-2 hover:bg-white/6 aria-pressed:bg-white/12`}
      onClick={() => onChoose(target)}
    >
      <Icon className="text-accent" />
      {label}
    </button>
  );
  return (
    <div className="w-42 flex-none overflow-y-auto border-black/50 border-r bg-card px-2 pb-2">
      <p className={HEADING}>Favorites</p>
      {renderEntry("recents", "Recents", Clock)}
      {renderEntry("workspace", "Workspace", House)}
      {folders.length > 0 && <p className={HEADING}>Zoravar</p>}
      {folders.map(({ name }) => renderEntry(name, name, Folder))}
      <p className={HEADING}>Locations</p>
      <p className={`${ROW} text-ink-secondary`} title={`${botName}'s computer`}>
        <HardDrive />
        Computer
      </p>
    </div>
  );
}
