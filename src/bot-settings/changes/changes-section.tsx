import { ChevronDown, ChevronUp, GitCommitHorizontal, RefreshCw } from "lucide-react";
import { useState } from "react";
import type { Bot } from "@/lib/records/bot";
import type { WorkspaceCommit } from "@/lib/records/bot-profile";
import { Button, ErrorLine, IconButton, LoadedView, LoadingLine, SettingsCard } from "@/ui";
import { classNames } from "@/ui/class-names";
import { Hint, RowList } from "../section-parts";
import { relativeAgo } from "./relative-ago";
import { UnifiedDiffView } from "./unified-diff-view";
import { useCommits } from "./use-commits";

export function BotChangesSection({ bot }: { readonly bot: Bot }) {
  const { list, loadOlder, diffs, loadDiff } = useCommits(bot.id);
  const [openSha, setOpenSha] = useState<string>();
  const openDiff = openSha ? diffs[openSha] : undefined;

  function toggleCommit(sha: string) {
    setOpenSha(sha === openSha ? undefined : sha);
    if (sha !== openSha) void loadDiff(sha);
  }

  return (
    <SettingsCard
      title="Changes"
      subtitle={`Every edit ${bot.name} makes is a commit on its repository. Click one to see exactly what changed.`}
      action={<IconButton icon={<RefreshCw />} label="Refresh changes" className="-mr-1.5" onClick={list.reload} />}
    >
      <div className="grid grid-cols-1 gap-3">
        <LoadedView of={list} loading="Reading the log…">
          {({ commits, hasMore }) =>
            commits.length === 0 ? (
              <Hint>No changes recorded yet.</Hint>
            ) : (
              <>
                <RowList>
                  {commits.map((commit) => {
                    const isOpen = commit.sha === openSha;
                    return (
                      <li key={commit.sha} className="grid grid-cols-1 gap-2.5">
                        <CommitButton
                          commit={commit}
                          botName={bot.name}
                          isOpen={isOpen}
                          onClick={() => toggleCommit(commit.sha)}
                        />
                        {isOpen && openDiff?.status === "loading" && <LoadingLine>Loading the diff…</LoadingLine>}
                        {isOpen && openDiff?.status === "loaded" && <UnifiedDiffView text={openDiff.text} />}
                        {isOpen && openDiff?.status === "failed" && <ErrorLine text={openDiff.text} />}
                      </li>
                    );
                  })}
                </RowList>
                {hasMore && <Button onClick={() => loadOlder(commits.length)}>Show older</Button>}
              </>
            )
          }
        </LoadedView>
      </div>
    </SettingsCard>
  );
}

interface CommitButtonProps {
  readonly commit: WorkspaceCommit;
  readonly botName: string;
  readonly isOpen: boolean;
  readonly onClick: () => void;
}

function CommitButton({ commit, botName, isOpen, onClick }: CommitButtonProps) {
  const { short, subject, authorName, authoredAt, byAgent } = commit;
  const details = [authorName && (byAgent ? botName : authorName), authoredAt && relativeAgo(authoredAt)];
  const Chevron = isOpen ? ChevronUp : ChevronDown;
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      className="-m-1.5 flex items-center gap-2.5 rounded-md p-1.5 text-left transition-colors hover:bg-raised"
      onClick={onClick}
    >
      <GitCommitHorizontal className={classNames("flex-none", byAgent ? "text-accent-text" : "text-ink-tertiary")} />
      <span className="min-w-0 flex-1">
        <span className="block truncate">{subject || "(no message)"}</span>
        <span className="block truncate text-ink-secondary text-xs">
          <span className="font-mono">{short}</span>
          {details.map((detail) => (detail ? ` · ${detail}` : "")).join("")}
        </span>
      </span>
      <Chevron className="flex-none text-ink-tertiary" />
    </button>
  );
}
