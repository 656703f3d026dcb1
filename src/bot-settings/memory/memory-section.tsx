import type { Bot } from "@/lib/records/bot";
import { Banner, Button, LoadingRows, SettingsCard } from "@/ui";
import { SourceText } from "../section-parts";
import { MemoryBudgetMeter } from "./budget-meter";
import { MemoryEditor } from "./memory-editor";
import { MemoryFilesCard } from "./memory-files-card";
import { useMemory } from "./use-memory";

/** Stays mounted while it is collapsed, so that unsaved edits survive; `active` says whether it is open. */
export function MemorySection({ bot, active }: { readonly bot: Bot; readonly active: boolean }) {
  const memory = useMemory(bot, active);
  const { overview, file, drafts, error, dispatch } = memory;
  // The overview is empty while the computer sleeps, and before the user's first thread creates the computer. This must
  // not look like an empty memory.
  const unreadableReason = overview?.canRevert === false ? overview.revertUnavailableReason : "";
  const readable = unreadableReason ? undefined : overview;
  return (
    <>
      <SettingsCard
        title="Memory"
        subtitle="Notes this bot keeps between tasks, for everyone who uses it. They are plain markdown files on the bot's cloud computer, and you can read and edit them right here."
      >
        {!overview && !error && <LoadingRows label="Loading…" />}
      </SettingsCard>
      {unreadableReason && <Banner tone="warning">{unreadableReason}</Banner>}
      {readable && <MemoryBudgetMeter stats={readable.index} />}
      {file && <MemoryEditor botName={bot.name} file={file} memory={memory} />}
      {drafts.map((draft) => (
        <SettingsCard
          key={`${draft.path} ${draft.text}`}
          title="Your unsaved draft, kept so nothing is lost:"
          subtitle={draft.path}
        >
          <SourceText label={`Unsaved draft of ${draft.path}`} className="max-h-40">
            {draft.text}
          </SourceText>
          <div className="mt-2 flex flex-wrap gap-2">
            <Button onClick={() => dispatch({ type: "draftOpened", draft })}>Continue editing</Button>
            <Button onClick={() => dispatch({ type: "draftDismissed", draft })}>Dismiss draft</Button>
          </div>
        </SettingsCard>
      ))}
      {readable && <MemoryFilesCard botName={bot.name} overview={readable} memory={memory} />}
      {error && error !== unreadableReason && (
        <div className="sticky bottom-0 rounded-lg bg-panel">
          <Banner action={!overview && <Button onClick={memory.reload}>Try again</Button>}>{error}</Banner>
        </div>
      )}
    </>
  );
}
