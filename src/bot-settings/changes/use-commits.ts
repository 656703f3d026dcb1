import { reasonOf } from "@shared/errors/reason";
import { useCallback, useEffect, useState } from "react";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import type { WorkspaceCommit } from "@/lib/records/bot-profile";
import { botPath } from "../bot-api";

const PAGE_SIZE = 40;

interface CommitPage {
  readonly commits: readonly WorkspaceCommit[];
  readonly hasMore: boolean;
}

/** Loads a bot's commits page by page, and each diff at most once. */
export function useCommits(botId: string) {
  const [list, setList] = useState<CommitPage>();
  const [error, setError] = useState("");
  /** The text to show for each requested diff; null while it loads. */
  const [diffs, setDiffs] = useState<Readonly<Record<string, string | null>>>({});

  const load = useCallback(
    async (skip: number) => {
      setError("");
      try {
        const page = await fetchLocalApi<CommitPage>(botPath(botId, `commits?limit=${PAGE_SIZE}&skip=${skip}`));
        setList((shown) => (skip > 0 && shown ? withOlder(shown, page) : page));
      } catch (failure) {
        setError(reasonOf(failure));
        setList((shown) => shown ?? { commits: [], hasMore: false });
      }
    },
    [botId],
  );

  useEffect(() => void load(0), [load]);

  async function loadDiff(sha: string) {
    if (sha in diffs) return;
    setDiffs((known) => ({ ...known, [sha]: null }));
    const text = await fetchLocalApi<{ patch: string }>(botPath(botId, `commits/${encodeURIComponent(sha)}/diff`)).then(
      ({ patch }) => patch.replace(/\n$/, "") || "(no textual changes)",
      (failure) => `Could not load this change: ${reasonOf(failure)}`,
    );
    setDiffs((known) => ({ ...known, [sha]: text }));
  }

  return { list, error, diffs, load, loadDiff };
}

/** New commits shift the pages, so an older page can repeat commits that are already shown. */
function withOlder({ commits }: CommitPage, page: CommitPage): CommitPage {
  const shown = new Set(commits.map(({ sha }) => sha));
  return { commits: [...commits, ...page.commits.filter(({ sha }) => !shown.has(sha))], hasMore: page.hasMore };
}
