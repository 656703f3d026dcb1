import type { SubmitEvent } from "react";
import { translate } from "@/lib/language/translate";
import { Button, TextArea } from "@/ui";

const SAMPLE_CONFIG = `{
  "mcpServers": {
    "github": { "command": "npx", "args": ["-y", "github-mcp"], "env": { "GITHUB_TOKEN": "…" } },
    "docs": { "type": "http", "url": "https://mcp.example.com/mcp", "headers": { "Authorization": "Bearer …" } }
  }
}`;

interface ImportBoxProps {
  readonly json: string;
  readonly onChange: (json: string) => void;
  readonly isImporting: boolean;
  /** Whether any operation is in progress. */
  readonly isBusy: boolean;
  readonly onCancel: () => void;
  readonly onImport: () => void;
}

/** The form that imports the MCP configuration of another app. */
export function ImportBox({ json, onChange, isImporting, isBusy, onCancel, onImport }: ImportBoxProps) {
  function submit(event: SubmitEvent) {
    event.preventDefault();
    if (json.trim()) onImport();
  }
  return (
    <form className="rounded-lg border px-4 py-3.5" onSubmit={submit}>
      <h4 className="font-medium">{translate("mcp.import")}</h4>
      <p className="mt-0.5 text-ink-secondary text-sm">{translate("mcp.importHint")}</p>
      <TextArea
        autoFocus
        label={translate("mcp.import")}
        placeholder={SAMPLE_CONFIG}
        rows={8}
        spellCheck={false}
        className="mt-3 font-mono text-sm"
        value={json}
        onChange={({ target }) => onChange(target.value)}
      />
      <div className="mt-3 flex justify-end gap-2">
        <Button size="large" disabled={isImporting} onClick={onCancel}>
          {translate("mcp.cancel")}
        </Button>
        <Button
          size="large"
          variant="accent"
          type="submit"
          busy={isImporting}
          disabled={!isImporting && (isBusy || !json.trim())}
        >
          {translate("mcp.importAction")}
        </Button>
      </div>
    </form>
  );
}
