import { useCallback, useState } from "react";
import { trackEvent } from "@/lib/analytics/analytics";
import { useLoading } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "@/lib/local-api/local-api";

export interface TeamMember {
  readonly key: string;
  readonly name: string;
  readonly title: string;
}

/** The result of analysing a project folder, with a suggested team. */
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
  /** Unique for each analysis, even of the same folder. */
  readonly id: string;
  readonly folder: string;
}

/** Analyses project folders. Only the latest request has an effect, even if an earlier one completes after it. */
export function useProjectScout() {
  const [request, setRequest] = useState<{ readonly folder: string }>();
  const readProject = useCallback(async (): Promise<ScoutedProject | undefined> => {
    if (!request) return undefined;
    const { folder } = request;
    const found = await fetchLocalApi<ProjectScout>(`/api/teams/scout?cwd=${encodeURIComponent(folder)}`);
    trackEvent("team_scouted", { signals: found.suggestion.manifest.team.members.length - 1 });
    return { ...found, id: crypto.randomUUID(), folder };
  }, [request]);
  const { loaded } = useLoading(readProject, { isEnabled: request !== undefined });
  return {
    project: loaded.value,
    isScouting: request !== undefined && loaded.status === "loading",
    error: loaded.status === "failed" ? loaded.reason : "",
    scout: (folder: string) => setRequest({ folder }),
  };
}
