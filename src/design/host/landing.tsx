import type { DesignBridge } from "@shared/bridge/design";
import { Folder, FolderOpen, PenTool } from "lucide-react";
import { useId, useState } from "react";
import { baseName } from "@/lib/attachments/attachment-tags";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { Button } from "@/ui";

interface LandingProps {
  readonly bridge: DesignBridge;
  readonly recent: readonly string[];
  readonly onOpen: (folder: string) => void;
}

/** Offers a folder dialog and the recent designs. */
export function Landing({ bridge, recent, onOpen }: LandingProps) {
  const [error, setError] = useState<string | null>(null);
  const captionId = useId();

  async function open(request: Promise<string | null>) {
    setError(null);
    try {
      const folder = await request;
      if (folder) onOpen(folder);
    } catch (thrown) {
      setError(bridgeErrorText(thrown));
    }
  }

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
        onClick={() => open(bridge.choose())}
      >
        Choose a folder
      </Button>
      {error && (
        <p role="alert" className="wrap-anywhere mt-3 text-danger">
          {error}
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
              onClick={() => open(bridge.reopen(folder))}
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
