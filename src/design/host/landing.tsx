import type { DesignBridge } from "@shared/bridge/design";
import { Folder, FolderOpen, PenTool } from "lucide-react";
import { useId } from "react";
import { baseName } from "@/lib/attachments/attachment-tags";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { useAction } from "@/lib/local-api/use-action";
import { Button } from "@/ui";

interface LandingProps {
  readonly bridge: DesignBridge;
  readonly recent: readonly string[];
  readonly onOpen: (folder: string) => void;
}

/** The landing page, which lists the recent designs and has a button to open a folder. */
export function Landing({ bridge, recent, onOpen }: LandingProps) {
  const captionId = useId();
  const { error, run } = useAction<string | null>({ title: "The design could not be opened" });
  const requestAndOpenFolder = (request: () => Promise<string | null>) =>
    void run(request, (folder) => folder && onOpen(folder));

  return (
    <div className="flex w-full max-w-md flex-col items-center text-center">
      <span className="grid size-12 place-items-center rounded-xl bg-raised">
        <PenTool className="size-6" />
      </span>
      <h1 className="mt-4 font-semibold text-2xl">Design</h1>
      <p className="mt-2 text-balance text-ink-secondary">
        Artboards made of real HTML and CSS, saved as files in a folder you choose. Prompt an agent to design, or edit
        by hand.
      </p>
      <Button
        variant="accent"
        size="large"
        icon={<FolderOpen />}
        className="mt-6"
        onClick={() => requestAndOpenFolder(bridge.choose)}
      >
        Choose a folder
      </Button>
      {error && (
        <p role="alert" className="wrap-anywhere mt-3 text-danger">
          {bridgeErrorText(error)}
        </p>
      )}
      {recent.length > 0 && (
        <section aria-labelledby={captionId} className="mt-10 w-full text-start">
          <h2 id={captionId} className="px-2.5 pb-1 font-medium text-ink-secondary text-xs">
            Recent designs
          </h2>
          {recent.map((folder) => (
            <button
              key={folder}
              type="button"
              className="flex w-full items-center gap-3 rounded-md px-2.5 py-1.5 text-start transition-colors hover:bg-raised"
              onClick={() => requestAndOpenFolder(() => bridge.reopen(folder))}
            >
              <Folder className="text-ink-secondary" />
              <span className="min-w-0">
                <span className="block truncate font-medium">{baseName(folder)}</span>
                <span className="block truncate text-ink-secondary text-sm">{folder}</span>
              </span>
            </button>
          ))}
        </section>
      )}
    </div>
  );
}
