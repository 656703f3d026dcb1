import { reasonOf } from "@shared/errors/reason";
import { useRef, useState } from "react";
import { trackEvent } from "@/lib/analytics/analytics";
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
  readonly id: number;
  readonly folder: string;
}

/** Reads project folders. Only the newest scout has an effect, however late an earlier one ends. */
export function useProjectScout() {
  const [isScouting, setScouting] = useState(false);
  const [project, setProject] = useState<ScoutedProject>();
  const [error, setError] = useState("");
  const newestId = useRef(0);

  async function scout(folder: string) {
    newestId.current += 1;
    const id = newestId.current;
    setScouting(true);
    setProject(undefined);
    setError("");
    const settle = (apply: () => void) => {
      if (id !== newestId.current) return;
      setScouting(false);
      apply();
    };
    await fetchLocalApi<ProjectScout>(`/api/teams/scout?cwd=${encodeURIComponent(folder)}`).then(
      (found) =>
        settle(() => {
          setProject({ ...found, id, folder });
          trackEvent("team_scouted", { signals: found.suggestion.manifest.team.members.length - 1 });
        }),
      (failure) => settle(() => setError(reasonOf(failure))),
    );
  }
  return { project, isScouting, error, scout };
}
