import { FileText, Trash2 } from "lucide-react";
import { useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { useAction } from "@/lib/local-api/use-action";
import type { MemoryFileEntry, MemoryOverview } from "@/lib/records/memory";
import { formatAgo } from "@/lib/time/recency";
import { Button, ErrorLine, IconButton, ModalShell, SettingsCard, TextField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { Hint } from "../section-parts";
import { formatBytesKb } from "./memory-budget";
import { relativeMemoryPath } from "./memory-files";
import type { Memory } from "./use-memory";

interface MemoryFilesCardProps {
  readonly botName: string;
  readonly overview: MemoryOverview;
  readonly memory: Memory;
}

export function MemoryFilesCard({ botName, overview, memory }: MemoryFilesCardProps) {
  const [topicName, setTopicName] = useState("");
  const withRelativePaths = (entries: readonly MemoryFileEntry[]) =>
    entries.map((entry) => ({ ...entry, path: relativeMemoryPath(overview, entry.path) }));
  const row = { botName, memory };

  function startTopic() {
    void memory.startTopic(topicName, () => setTopicName((typed) => (typed === topicName ? "" : typed)));
  }

  return (
    <SettingsCard>
      <div className="grid grid-cols-1 gap-3">
        <MemoryFileGroup
          title="Topic files"
          hint="Longer notes the bot reads on demand. Click one to edit it."
          entries={withRelativePaths(overview.topics)}
          {...row}
        />
        <div className="flex gap-2">
          <TextField
            label="New topic name"
            placeholder="New topic name, e.g. clients"
            className="min-w-0 flex-1"
            value={topicName}
            onChange={({ target }) => setTopicName(target.value)}
            onKeyDown={({ key, nativeEvent }) => {
              if (key === "Enter" && !isImeComposing(nativeEvent)) startTopic();
            }}
          />
          <Button size="large" disabled={!topicName.trim()} onClick={startTopic}>
            New topic
          </Button>
        </div>
        {overview.logs.length > 0 && (
          <MemoryFileGroup
            title="Daily logs"
            hint="What the bot did each day, in its own words. Not loaded into conversations."
            entries={withRelativePaths(overview.logs)}
            {...row}
          />
        )}
      </div>
    </SettingsCard>
  );
}

interface MemoryFileActions {
  readonly botName: string;
  readonly memory: Memory;
}

interface MemoryFileGroupProps extends MemoryFileActions {
  readonly title: string;
  readonly hint: string;
  readonly entries: readonly MemoryFileEntry[];
}

function MemoryFileGroup({ title, hint, entries, ...row }: MemoryFileGroupProps) {
  return (
    <div>
      <h3 className="font-medium">{title}</h3>
      <Hint className="mt-0.5 mb-2">{hint}</Hint>
      {entries.length === 0 && <Hint>None yet.</Hint>}
      <ul className="-mx-2">
        {entries.map((entry) => (
          <MemoryFileRow key={entry.path} entry={entry} {...row} />
        ))}
      </ul>
    </div>
  );
}

function MemoryFileRow({ entry, botName, memory }: MemoryFileActions & { readonly entry: MemoryFileEntry }) {
  const removal = useAction({ title: `Delete ${entry.name} of ${botName}` });
  const [isConfirming, setConfirming] = useState(false);
  const isOpen = entry.path === memory.file?.path;
  return (
    <li>
      <div className={classNames("flex items-center rounded-sm hover:bg-raised", isOpen && "bg-raised")}>
        <button
          type="button"
          aria-current={isOpen}
          className="flex min-h-control min-w-0 flex-1 items-center gap-2 rounded-sm px-2 text-left"
          onClick={() => memory.open(entry.path)}
        >
          <FileText className="text-ink-secondary" />
          <span className="min-w-0 flex-1 truncate font-mono text-sm">{entry.name}</span>
          <span className="text-ink-secondary text-xs">{fileDetails(entry)}</span>
        </button>
        <IconButton
          icon={<Trash2 />}
          label={`Delete ${entry.name}`}
          hint="Delete"
          disabled={removal.isRunning}
          onClick={() => setConfirming(true)}
        />
      </div>
      <ErrorLine text={removal.error} />
      {isConfirming && (
        <ModalShell
          open
          title={`Delete ${entry.name}?`}
          body={`This removes it from ${botName}'s computer.`}
          confirmLabel="Delete file"
          onCancel={() => setConfirming(false)}
          onConfirm={() => {
            setConfirming(false);
            void removal.run(() => memory.remove(entry.path));
          }}
        />
      )}
    </li>
  );
}

function fileDetails({ bytes, modifiedAt }: MemoryFileEntry): string {
  return [bytes > 0 && formatBytesKb(bytes), modifiedAt > 0 && formatAgo(modifiedAt)].filter(Boolean).join(" · ");
}
