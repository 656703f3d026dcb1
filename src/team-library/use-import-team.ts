import { trackEvent } from "@/lib/analytics/analytics";
import { confirmPageCloseDuring } from "@/lib/local-api/confirm-leaving";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { Routine } from "@/lib/records/routine";
import { cloudRooms } from "@/rooms";
import { type AppState, useDispatch } from "@/store";
import type { TeamLoader } from "./use-team-loader";

export interface ImportedTeam {
  readonly name: string;
  /** The number of bots created. */
  readonly members: number;
  /** The number of the team's rooms that were not created. */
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
export function useImportTeam({ preview }: TeamLoader, onImported: (team: ImportedTeam) => void) {
  const dispatch = useDispatch();
  const { isRunning, error, run, clearError } = useAction<ImportResponse>({ title: preview?.team.name });

  function importTeam() {
    if (!preview) return;
    const { team, source } = preview;
    void run(
      async (attemptId) => {
        const options = { method: "POST", json: team.manifest, attemptId };
        const added = await confirmPageCloseDuring(
          fetchLocalApi<ImportResponse>("/api/teams/import?mode=add", options),
        );
        for (const bot of added.bots) dispatch({ type: "botPatched", bot });
        for (const group of added.groups) dispatch({ type: "groupPatched", group });
        for (const routine of added.routines) dispatch({ type: "routinePatched", routine });
        if (added.cloudRooms.length > 0) void cloudRooms.reload();
        trackEvent("team_imported", { members: added.bots.length, source, mode: "add", format: team.kind });
        return added;
      },
      ({ bots, cloudRooms: [room], skippedRooms }) => {
        const bot = bots.find(({ hidden }) => !hidden);
        if (room) dispatch({ type: "openCloudRoom", target: room });
        else if (bot) dispatch({ type: "select", id: bot.id });
        onImported({ name: team.name, members: bots.length, skippedRooms: skippedRooms.length });
      },
    );
  }
  return { isImporting: isRunning, importError: error, clearImportError: clearError, importTeam };
}
