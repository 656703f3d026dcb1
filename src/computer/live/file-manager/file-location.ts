import { WORKSPACE_ROOT } from "@/lib/workspace/workspace";
import type { FilePlace, FolderJump } from "../desktop/desktop-state";

/** The location that the file manager shows. The folders apply only to the place "workspace". */
export interface FileLocation {
  readonly place: FilePlace;
  readonly folder: string;
  /** The folders that Back and Forward lead to, nearest first. */
  readonly back: readonly string[];
  readonly forward: readonly string[];
}

export function locationOf({ place, path = WORKSPACE_ROOT }: FolderJump): FileLocation {
  return { place, folder: path, back: path === WORKSPACE_ROOT ? [] : [WORKSPACE_ROOT], forward: [] };
}

export function enterFolder(from: FileLocation, folder: string): FileLocation {
  return { ...from, folder, back: [from.folder, ...from.back], forward: [] };
}

export function previousLocation(from: FileLocation): FileLocation | undefined {
  const [folder, ...back] = from.back;
  return folder ? { ...from, folder, back, forward: [from.folder, ...from.forward] } : undefined;
}

export function nextLocation(from: FileLocation): FileLocation | undefined {
  const [folder, ...forward] = from.forward;
  return folder ? { ...enterFolder(from, folder), forward } : undefined;
}
