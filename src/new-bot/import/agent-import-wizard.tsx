import { reasonOf } from "@shared/errors/reason";
import { Bot, Check, Copy, FileArchive } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { countOf } from "@/lib/text/count-of";
import { Button, ErrorLine, FileDropZone, Plate, Spinner, useCopy } from "@/ui";
import { type AgentImport, type ImportedAgent, readAgentImportZip } from "./agent-archive";
import { AGENT_EXPORT_PROMPT } from "./export-prompt";
import type { AgentImportResult } from "./run-agent-import";
import { useAgentImport } from "./use-agent-import";

const COPIED_SHOWN_MS = 1500;

export interface AgentImportWizardProps {
  readonly onBack: () => void;
  readonly onDone: () => void;
}

/** Imports agents from another app's export. A running import continues after the wizard has closed. */
export function AgentImportWizard({ onBack, onDone }: AgentImportWizardProps) {
  const [archive, setArchive] = useState<AgentImport>();
  const [error, setError] = useState("");
  const { isRunning: isImporting, progress, error: importError, results, confirmResults, start } = useAgentImport();
  const newestFile = useRef<File>(undefined);

  async function readFile(file: File) {
    newestFile.current = file;
    setError("");
    setArchive(undefined);
    try {
      const read = await readAgentImportZip(new Uint8Array(await file.arrayBuffer()));
      if (newestFile.current === file) setArchive(read);
    } catch (failure) {
      if (newestFile.current === file) setError(reasonOf(failure) || "That zip could not be read.");
    }
  }

  function confirmAndClose() {
    confirmResults();
    onDone();
  }

  if (results) return <ImportResults results={results} onDone={confirmAndClose} />;
  const count = archive?.agents.length;
  return (
    <div className="flex flex-col gap-6">
      <Step title="1. Ask Grok Bot for an export">
        <p className="mb-3 text-ink-secondary">
          Paste this into a chat with Grok Bot. It writes a zip with your agents' instructions, avatars, skills,
          routines and the facts worth keeping from your chats. Chat history itself is not copied.
        </p>
        <CopyPromptButton />
      </Step>
      <Step title="2. Bring the zip here">
        <FileDropZone accept=".zip,application/zip" disabled={isImporting} onFile={readFile}>
          <FileArchive className="size-5 text-ink-secondary" />
          Drop orvane-export.zip here, or choose it
        </FileDropZone>
        <ErrorLine text={error || importError} />
      </Step>
      {archive && (
        <Step title="3. Check and import">
          <ArchiveSummary archive={archive} />
        </Step>
      )}
      <footer className="sticky -bottom-6 -mb-6 flex flex-wrap items-center gap-3 bg-card pt-2 pb-5">
        <Button size="large" variant="plain" className="mr-auto" disabled={isImporting} onClick={onBack}>
          Back
        </Button>
        {isImporting && (
          <span role="status" className="flex items-center gap-2 text-ink-secondary">
            <Spinner />
            {progress}
          </span>
        )}
        <Button
          size="large"
          variant="accent"
          disabled={!archive || isImporting}
          onClick={() => archive && start(archive)}
        >
          Import {count !== undefined && `${count} ${count === 1 ? "agent" : "agents"}`}
        </Button>
      </footer>
    </div>
  );
}

function Step({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <section>
      <h3 className="mb-1.5 font-medium">{title}</h3>
      {children}
    </section>
  );
}

function CopyPromptButton() {
  const { isCopied, copy } = useCopy(COPIED_SHOWN_MS);
  return (
    <Button
      icon={isCopied ? <Check className="text-success" /> : <Copy />}
      onClick={() => void copy(AGENT_EXPORT_PROMPT)}
    >
      {isCopied ? "Copied" : "Copy the export prompt"}
    </Button>
  );
}

function ArchiveSummary({ archive: { agents, warnings } }: { readonly archive: AgentImport }) {
  return (
    <>
      <ul className="divide-y rounded-lg border">
        {agents.map((agent) => (
          <li key={agent.key} className="flex items-center gap-3 px-3 py-2.5">
            <Plate size="medium">
              <Bot className="size-4" />
            </Plate>
            <div className="min-w-0">
              <p className="wrap-anywhere">
                <span className="font-medium">{agent.name}</span>
                {agent.title && <span className="text-ink-secondary"> · {agent.title}</span>}
              </p>
              <p className="text-ink-secondary text-sm">{describeParts(agent)}</p>
            </div>
          </li>
        ))}
      </ul>
      {warnings.length > 0 && (
        <ul className="wrap-anywhere mt-3 max-h-40 overflow-y-auto text-sm text-warning">
          {warnings.map((warning, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and warnings can repeat
            <li key={index}>{warning}</li>
          ))}
        </ul>
      )}
      <p className="mt-3 text-ink-secondary text-sm">
        Skills go to your skill library too. Agents with memories, skills or files get their computer started once.
      </p>
    </>
  );
}

function describeParts({ instructions, avatar, skills, routines, memories, files }: ImportedAgent): string {
  const formatCount = ({ length }: readonly unknown[], noun: string, plural?: string) =>
    length > 0 && countOf(length, noun, plural);
  const parts = [
    instructions && "instructions",
    avatar && "avatar",
    formatCount(skills, "skill"),
    formatCount(routines, "routine"),
    formatCount(memories, "memory", "memories"),
    formatCount(files, "file"),
  ].filter(Boolean);
  return parts.join(" · ") || "name only";
}

interface ImportResultsProps {
  readonly results: readonly AgentImportResult[];
  readonly onDone: () => void;
}

function ImportResults({ results, onDone }: ImportResultsProps) {
  return (
    <div className="flex flex-col gap-4">
      <h3 role="status" className="font-medium">
        Import finished
      </h3>
      <ul className="divide-y rounded-lg border">
        {results.map(({ name, done, problems }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes, and names can repeat
          <li key={index} className="wrap-anywhere px-3 py-2.5">
            <p className="font-medium">{name}</p>
            {done.length > 0 && <p className="text-ink-secondary">Brought over: {done.join(", ")}</p>}
            {problems.map((problem) => (
              <p key={problem} className="text-warning">
                {problem}
              </p>
            ))}
          </li>
        ))}
      </ul>
      <Button size="large" variant="accent" className="self-end" autoFocus onClick={onDone}>
        Done
      </Button>
    </div>
  );
}
