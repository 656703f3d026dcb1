import { reasonOf } from "@shared/errors/reason";
import { useState } from "react";
import { cloudRooms } from "@/cloud-rooms";
import { trackEvent } from "@/lib/analytics/analytics";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { Routine } from "@/lib/records/routine";
import { type AppState, useDispatch } from "@/store";
import type { TeamLoader } from "./use-team-loader";

export interface ImportedTeam {
  readonly name: string;
  /** The number of bots created. */
  readonly members: number;
  /** The number of its rooms that were not created. */
  readonly skippedRooms: number;
}

interface ImportResponse {
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  readonly routines: readonly Routine[];
  readonly cloudRooms: readonly NonNullable<AppState["cloudRoom"]>[];
  readonly skippedRooms: readonly string[];
}

/** Adds the team of the preview, and opens its first room or bot. */
export function useImportTeam({ preview, cancelLoad, setError }: TeamLoader, onImported: (team: ImportedTeam) => void) {
  const dispatch = useDispatch();
  const [isImporting, setImporting] = useState(false);

  async function importTeam() {
    if (!preview || isImporting) return;
    const { team, source } = preview;
    cancelLoad();
    setImporting(true);
    setError("");
    try {
      const options = { method: "POST", json: team.manifest };
      const added = await fetchLocalApi<ImportResponse>("/api/teams/import?mode=add", options);
      for (const bot of added.bots) dispatch({ type: "botAdded", bot });
      for (const group of added.groups) dispatch({ type: "groupPatched", group });
      for (const routine of added.routines) dispatch({ type: "routinePatched", routine });
      const [room] = added.cloudRooms;
      const bot = added.bots.find(({ hidden }) => !hidden);
      if (room) {
        void cloudRooms.reload();
        dispatch({ type: "openCloudRoom", target: room });
      } else if (bot) {
        dispatch({ type: "select", id: bot.id });
      }
      const members = added.bots.length;
      trackEvent("team_imported", { members, source, mode: "add", format: team.kind });
      onImported({ name: team.name, members, skippedRooms: added.skippedRooms.length });
    } catch (error) {
      setError(reasonOf(error));
    } finally {
      setImporting(false);
    }
  }
  return { isImporting, importTeam };
}
