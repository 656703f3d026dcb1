import { reasonOf } from "@shared/errors/reason";
import { useRef, useState } from "react";
import type { TeamFileSummary } from "./files/team-file";

/** Where a team is loaded from: the catalogue, a link or a file. */
type TeamSource =
  { readonly source: "library"; readonly slug: string } | { readonly source: "github" } | { readonly source: "file" };

interface LoadedTeam {
  readonly team: TeamFileSummary;
  readonly source: TeamSource["source"];
}

export interface TeamLoader {
  readonly preview: LoadedTeam | undefined;
  /** The newest load, while it is in progress. */
  readonly loading: TeamSource | undefined;
  readonly error: string;
  /** Never rejects. */
  load(source: TeamSource, read: () => Promise<TeamFileSummary>): Promise<void>;
  /** Ignores the outcome of the load in progress. */
  cancelLoad(): void;
  closePreview(): void;
  setError(error: string): void;
}

/** Loads a team for the preview. Only the newest load has an effect, however late an earlier one ends. */
export function useTeamLoader(): TeamLoader {
  const [preview, setPreview] = useState<LoadedTeam>();
  const [loading, setLoading] = useState<TeamSource>();
  const [error, setError] = useState("");
  const newest = useRef<TeamSource>(undefined);

  async function load(source: TeamSource, read: () => Promise<TeamFileSummary>) {
    newest.current = source;
    setLoading(source);
    setError("");
    const settle = (apply: () => void) => {
      if (newest.current !== source) return;
      setLoading(undefined);
      apply();
    };
    await read().then(
      (team) => settle(() => setPreview({ team, source: source.source })),
      (failure) => settle(() => setError(reasonOf(failure))),
    );
  }
  function cancelLoad() {
    newest.current = undefined;
    setLoading(undefined);
  }
  return { preview, loading, error, load, cancelLoad, closePreview: () => setPreview(undefined), setError };
}
