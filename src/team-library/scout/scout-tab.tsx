import { FolderSearch } from "lucide-react";
import { type SubmitEvent, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { useAction } from "@/lib/local-api/use-action";
import { Button, ErrorLine, TextField } from "@/ui";
import type { ImportedTeam } from "../use-import-team";
import { ScoutResult } from "./scout-result";
import { useProjectScout } from "./use-project-scout";

/** Suggests a team for a project folder. */
export function ScoutTab({ onImported }: { readonly onImported: (team: ImportedTeam) => void }) {
  const [folder, setFolder] = useState("");
  const { project, isScouting, error, scout } = useProjectScout();
  const browsing = useAction();
  const pickFolder = desktopBridge()?.pickFolder;
  const path = folder.trim();

  function scoutPath(event?: SubmitEvent) {
    event?.preventDefault();
    if (path) scout(path);
  }
  async function browseForFolder() {
    const picked = await pickFolder?.(path || undefined);
    if (!picked) return;
    setFolder(picked);
    scout(picked);
  }
  return (
    <section>
      <h3 className="font-medium">Start from a project folder</h3>
      <p className="mt-1 max-w-prose text-ink-secondary">
        Point the scout at a folder. It reads what's in there — README, dependencies, layout — and suggests a team for
        it. Nothing is created until you say so.
      </p>
      {/* Without a submit button, Enter also works while an earlier scout is in progress. */}
      <form className="mt-4 flex flex-wrap gap-2" onSubmit={scoutPath}>
        <TextField
          label="Project folder to scout"
          placeholder="/path/to/your/project"
          className="min-w-56 flex-1"
          autoCapitalize="off"
          autoCorrect="off"
          spellCheck={false}
          value={folder}
          onChange={({ target }) => setFolder(target.value)}
        />
        {pickFolder && (
          <Button
            size="large"
            disabled={isScouting || browsing.isRunning}
            onClick={() => void browsing.run(browseForFolder)}
          >
            Browse
          </Button>
        )}
        <Button
          size="large"
          variant={project ? "raised" : "accent"}
          icon={<FolderSearch />}
          busy={isScouting}
          disabled={!path && !isScouting}
          onClick={() => scoutPath()}
        >
          {isScouting ? "Scouting…" : "Scout"}
        </Button>
      </form>
      <ErrorLine text={error || browsing.error} />
      {project && <ScoutResult key={project.id} project={project} onImported={onImported} />}
    </section>
  );
}
