import { useCallback, useState } from "react";
import { trackEvent } from "@/lib/analytics/analytics";
import { useLoading } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "@/lib/local-api/local-api";

export interface TeamMember {
  readonly key: string;
  readonly name: string;
  readonly title: string;
}

/** What a project folder holds, and a team for it. */
export interface ProjectScout {
  readonly profile: {
    readonly name: string;
    readonly summary: string;
    readonly stacks: readonly string[];
  };
  readonly suggestion: {
    readonly roomName: string;
    readonly manifest: { readonly team: { readonly members: readonly TeamMember[] } };
    /** Why each member is suggested, by its key. */
    readonly reasons: Readonly<Record<string, string>>;
  };
}

export interface ScoutedProject extends ProjectScout {
  /** Differs for each scout, also of the same folder. */
  readonly id: string;
  readonly folder: string;
}

/** Reads project folders. Only the newest scout has an effect, however late an earlier one ends. */
export function useProjectScout() {
  const [request, setRequest] = useState<{ readonly folder: string }>();
  const read = useCallback(async (): Promise<ScoutedProject | undefined> => {
    if (!request) return undefined;
    const { folder } = request;
    const found = await fetchLocalApi<ProjectScout>(`/api/teams/scout?cwd=${encodeURIComponent(folder)}`);
    trackEvent("team_scouted", { signals: found.suggestion.manifest.team.members.length - 1 });
    return { ...found, id: crypto.randomUUID(), folder };
  }, [request]);
  const { loaded } = useLoading(read, { isEnabled: request !== undefined });
  return {
    project: loaded.value,
    isScouting: request !== undefined && loaded.status === "loading",
    error: loaded.status === "failed" ? loaded.reason : "",
    scout: (folder: string) => setRequest({ folder }),
  };
}
