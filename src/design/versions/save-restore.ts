import type { DesignContent, DesignVersion } from "@shared/bridge/design";
import type { DesignNode } from "@shared/design/types";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { showError, showNotice } from "@/lib/notices/notices";
import { reuseUnchanged } from "@/lib/records/structural-sharing";
import { revealBoards } from "../actions/viewport";
import { MOD_LABEL } from "../chrome/keyboard";
import { toSnapshot } from "../model/document/reload-merge";
import type { DesignSnapshot } from "../model/document/snapshot";
import { currentPage, type DesignSession } from "../model/session";
import { versionTitle } from "./version-texts";

type SavedVersion = Parameters<NonNullable<DesignSession["bridge"]["saveVersion"]>>[1];

/**
 * Saves a version of the current design. Resolves to null if nothing has changed since the latest version. Rejects
 * while edits cannot be written to the folder, because they would be missing from the version.
 */
export async function saveVersion(
  { bridge, folder, document }: DesignSession,
  version: SavedVersion,
): Promise<DesignVersion | null> {
  if (!bridge.saveVersion) return null;
  await document.flush();
  const { saveError } = document.get();
  if (saveError) throw new Error(saveError);
  return bridge.saveVersion(folder, version);
}

/**
 * Restores a whole version as one undo step. Resolves to whether this succeeded, and shows a notice with the result.
 */
export async function restoreVersion(
  session: DesignSession,
  version: DesignVersion,
  content: DesignContent,
): Promise<boolean> {
  const title = versionTitle(version);
  try {
    await saveVersion(session, { kind: "restore", name: `Before restoring ${title}` });
    const current = session.document.get().snapshot;
    const formerBoards = currentPage(session)?.artboards ?? [];
    if (current) session.document.restore(restoredSnapshot(current, content));
    // Wait for a frame, in which the version history closes and the canvas gets its usual size.
    requestAnimationFrame(() => revealBoards(session, formerBoards));
    showNotice({ text: `Restored ${title} · ${MOD_LABEL}Z undoes it` });
    return true;
  } catch (error) {
    showError(`Couldn't restore: ${bridgeErrorText(error)}`);
    return false;
  }
}

/**
 * Returns the restored design. Equal boards keep their object, so that they are not written again. Boards that the
 * version could not load stay unchanged.
 */
function restoredSnapshot(current: DesignSnapshot, content: DesignContent): DesignSnapshot {
  const version = toSnapshot(content);
  const errors = new Map(version.errors);
  const artboards = new Map<string, DesignNode | null>();
  for (const [id, tree] of version.artboards) {
    const known = current.artboards.get(id) ?? null;
    if (!tree && known) errors.delete(id);
    artboards.set(id, tree ? reuseUnchanged(known, tree) : known);
  }
  return { ...version, manifest: reuseUnchanged(current.manifest, version.manifest), artboards, errors };
}
