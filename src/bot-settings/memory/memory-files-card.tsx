import { FileText, Trash2 } from "lucide-react";
import { useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import type { MemoryFileEntry, MemoryOverview } from "@/lib/records/memory";
import { formatAgo } from "@/lib/time/recency";
import { Button, IconButton, ModalShell, SettingsCard, TextField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { Hint } from "../section-parts";
import { formatBytesKb } from "./memory-budget";
import { memoryTopicFileName, relativeMemoryPath } from "./memory-files";
import type { Memory } from "./use-memory";

interface MemoryFilesCardProps {
  readonly botName: string;
  readonly overview: MemoryOverview;
  readonly memory: Memory;
}

export function MemoryFilesCard({ botName, overview, memory }: MemoryFilesCardProps) {
  const [topicName, setTopicName] = useState("");
  const [deleting, setDeleting] = useState<MemoryFileEntry>();
  const relative = (entries: readonly MemoryFileEntry[]) =>
    entries.map((entry) => ({ ...entry, path: relativeMemoryPath(overview, entry.path) }));
  const group = { openPath: memory.file?.path, onOpen: memory.open, onDelete: setDeleting };

  function startTopic() {
    if (memoryTopicFileName(topicName)) setTopicName("");
    void memory.startTopic(topicName);
  }

  return (
    <SettingsCard>
      <div className="grid grid-cols-1 gap-3">
        <MemoryFileGroup
          title="Topic files"
          hint="Longer notes the bot reads on demand. Click one to edit it."
          entries={relative(overview.topics)}
          {...group}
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
            entries={relative(overview.logs)}
            {...group}
          />
        )}
      </div>
      {deleting && (
        <ModalShell
          open
          title={`Delete ${deleting.name}?`}
          body={`This removes it from ${botName}'s computer.`}
          confirmLabel="Delete file"
          onCancel={() => setDeleting(undefined)}
          onConfirm={() => {
            setDeleting(undefined);
            void memory.remove(deleting.path);
          }}
        />
      )}
    </SettingsCard>
  );
}

interface MemoryFileGroupProps {
  readonly title: string;
  readonly hint: string;
  readonly entries: readonly MemoryFileEntry[];
  readonly openPath: string | undefined;
  readonly onOpen: (path: string) => void;
  readonly onDelete: (entry: MemoryFileEntry) => void;
}

function MemoryFileGroup({ title, hint, entries, openPath, onOpen, onDelete }: MemoryFileGroupProps) {
  return (
    <div>
      <h3 className="font-medium">{title}</h3>
      <Hint className="mt-0.5 mb-2">{hint}</Hint>
      {entries.length === 0 && <Hint>None yet.</Hint>}
      <ul className="-mx-2">
        {entries.map((entry) => (
          <li
            key={entry.path}
            className={classNames(
              "flex items-center rounded-sm hover:bg-raised",
              entry.path === openPath && "bg-raised",
            )}
          >
            <button
              type="button"
              aria-current={entry.path === openPath}
              className="flex min-h-control min-w-0 flex-1 items-center gap-2 rounded-sm px-2 text-left"
              onClick={() => onOpen(entry.path)}
            >
              <FileText className="text-ink-secondary" />
              <span className="min-w-0 flex-1 truncate font-mono text-sm">{entry.name}</span>
              <span className="text-ink-secondary text-xs">{knownDetails(entry)}</span>
            </button>
            <IconButton
              icon={<Trash2 />}
              label={`Delete ${entry.name}`}
              hint="Delete"
              onClick={() => onDelete(entry)}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}

function knownDetails({ bytes, modifiedAt }: MemoryFileEntry): string {
  return [bytes > 0 && formatBytesKb(bytes), modifiedAt > 0 && formatAgo(modifiedAt)].filter(Boolean).join(" · ");
}
