import type { DesignToolsConnection } from "@shared/bridge/design";
import { Check, Copy } from "lucide-react";
import { useCallback, useId, useState } from "react";
import { useLoading } from "@/lib/loading/use-loading";
import { useAction } from "@/lib/local-api/use-action";
import { Button, ErrorLine, LoadedView, useCopy } from "@/ui";
import { useDesignSession } from "../session-context";
import { maskKey, toolsCommandLine, toolsJsonConfig } from "./connection-texts";

const NOT_RESET = "The key couldn't be reset. Try again.";
const COPIED_MS = 1_600;

/**
 * Shows the URL and key with which an agent outside the app can connect to the design tools. The key is always masked.
 */
export function AgentToolsConnection() {
  const { bridge, folder } = useDesignSession();
  const connection = useLoading(useCallback(async () => bridge.toolsConnection?.(folder), [bridge, folder]));
  return (
    <LoadedView of={connection} loading="Loading…">
      {(known) =>
        known ? (
          <ConnectionDetails connection={known} onReset={connection.replace} />
        ) : (
          <p className="text-ink-secondary">This version of Orvane Zoravar can't share Design's tools yet.</p>
        )
      }
    </LoadedView>
  );
}

interface ConnectionDetailsProps {
  readonly connection: DesignToolsConnection;
  readonly onReset: (connection: DesignToolsConnection) => void;
}

function ConnectionDetails({ connection, onReset }: ConnectionDetailsProps) {
  const { bridge } = useDesignSession();
  const shown = { ...connection, key: maskKey(connection.key) };
  return (
    <div className="flex flex-col gap-4">
      <p className="text-ink-secondary">
        Let Claude Code, Cursor or another agent on this computer see this design's artboards, with the same canvas_list
        and canvas_view tools Design's own chats use. Paste one of these into the agent.
      </p>
      <CopyBlock
        title="Claude Code"
        detail="Run this in a terminal, in the design's folder."
        shown={toolsCommandLine(shown)}
        copied={toolsCommandLine(connection)}
      />
      <CopyBlock
        title="Cursor"
        detail="Add this to .cursor/mcp.json in the design's folder, or to ~/.cursor/mcp.json for every project."
        shown={toolsJsonConfig(shown)}
        copied={toolsJsonConfig(connection)}
      />
      <p className="text-ink-secondary text-sm">
        Works while Orvane Zoravar is open. The address and key stay the same when Orvane restarts. Keep the key to
        yourself: anyone with it can look at this design.
      </p>
      {bridge.resetToolsKey && <KeyReset onReset={onReset} />}
    </div>
  );
}

interface CopyBlockProps {
  readonly title: string;
  readonly detail: string;
  readonly shown: string;
  /** The text that the button copies. */
  readonly copied: string;
}

function CopyBlock({ title, detail, shown, copied }: CopyBlockProps) {
  const { isCopied, copy } = useCopy(COPIED_MS);
  const titleId = useId();
  const action = isCopied ? "Copied" : "Copy";
  return (
    <section aria-labelledby={titleId} className="rounded-lg border p-3">
      <div className="flex items-center justify-between gap-3">
        <h3 id={titleId} className="font-medium">
          {title}
        </h3>
        <Button
          aria-label={`${action} for ${title}`}
          icon={isCopied ? <Check className="text-success" /> : <Copy />}
          onClick={() => void copy(copied)}
        >
          {action}
        </Button>
      </div>
      <p className="mt-0.5 text-ink-secondary text-sm">{detail}</p>
      <pre
        // biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard
        tabIndex={0}
        className="fact wrap-anywhere mt-2 max-h-36 overflow-y-auto whitespace-pre-wrap rounded-md bg-inset px-3 py-2"
      >
        {shown}
      </pre>
    </section>
  );
}

function KeyReset({ onReset }: Pick<ConnectionDetailsProps, "onReset">) {
  const { bridge, folder } = useDesignSession();
  const [isAsking, setAsking] = useState(false);
  const { error, isRunning, run } = useAction<DesignToolsConnection | undefined>({ title: NOT_RESET });

  function resetKey() {
    setAsking(false);
    void run(
      async () => bridge.resetToolsKey?.(folder),
      (connection) => connection && onReset(connection),
    );
  }

  if (isAsking) {
    return (
      <div className="flex flex-wrap items-center gap-2">
        <p className="min-w-0 flex-1 basis-60">Every agent and chat set up with the old key stops seeing the canvas.</p>
        <Button onClick={() => setAsking(false)}>Cancel</Button>
        <Button variant="danger" onClick={resetKey}>
          Reset key
        </Button>
      </div>
    );
  }
  return (
    <div className="flex items-center gap-3">
      <Button busy={isRunning} onClick={() => setAsking(true)}>
        Reset key
      </Button>
      <ErrorLine text={error && NOT_RESET} />
    </div>
  );
}
