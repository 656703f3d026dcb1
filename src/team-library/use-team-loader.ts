import { useCallback, useState } from "react";
import { useLoading } from "@/lib/loading/use-loading";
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
  load(source: TeamSource, read: () => Promise<TeamFileSummary>): void;
  /** Closes the preview, clears the error and cancels the load in progress. */
  reset(): void;
}

/** Loads a team for the preview. Only the latest load has an effect, even if an earlier one completes after it. */
export function useTeamLoader(): TeamLoader {
  const [request, setRequest] = useState<{ source: TeamSource; read: () => Promise<TeamFileSummary> }>();
  const read = useCallback(
    async () => request && { team: await request.read(), source: request.source.source },
    [request],
  );
  const { loaded } = useLoading(read, { isEnabled: request !== undefined });
  return {
    preview: loaded.value,
    loading: loaded.status === "loading" ? request?.source : undefined,
    error: loaded.status === "failed" ? loaded.reason : "",
    load: (source, next) => setRequest({ source, read: next }),
    reset: () => setRequest(undefined),
  };
}
