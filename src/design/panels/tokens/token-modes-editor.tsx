import { addModeBlock, removeModeBlocks } from "@shared/design/tokens/token-edits";
import { Plus } from "lucide-react";
import { useState } from "react";
import { Button, IconButton } from "@/ui";
import { updateTokens } from "../../actions/styles";
import { modeLabel, modeSlug } from "../../model/tokens/token-modes";
import { useDesignSession } from "../../session-context";
import { Note } from "../properties/section";
import { NameForm } from "./small-form";

interface TokenModesEditorProps {
  readonly modes: readonly string[];
  readonly mode: string;
  readonly onMode: (mode: string) => void;
}

export function TokenModesEditor({ modes, mode, onMode }: TokenModesEditorProps) {
  const session = useDesignSession();
  const [isAdding, setAdding] = useState(false);

  function addMode(slug: string) {
    updateTokens(session, (tokens) => addModeBlock(tokens, slug), `mode:${slug}`);
    onMode(slug);
    setAdding(false);
  }

  function removeMode() {
    updateTokens(session, (tokens) => removeModeBlocks(tokens, mode), `mode:${mode}`);
    onMode("");
  }

  return (
    <section aria-label="Modes" className="flex flex-col gap-2 py-2 ps-3 pe-2 text-sm">
      <div className="flex flex-wrap gap-1">
        {["", ...modes].map((id) => (
          <Button
            key={id}
            variant={id === mode ? "raised" : "plain"}
            aria-pressed={id === mode}
            onClick={() => onMode(id)}
          >
            {modeLabel(id)}
          </Button>
        ))}
        <IconButton
          label="Add mode"
          hint="Add a mode, like dark"
          icon={<Plus />}
          className="ms-auto"
          onClick={() => setAdding(true)}
        />
      </div>
      {isAdding && (
        <NameForm
          label="Mode name"
          placeholder="dark"
          toName={modeSlug}
          onSubmit={addMode}
          onCancel={() => setAdding(false)}
        />
      )}
      {mode && (
        <div className="flex flex-col items-start gap-1 ps-1">
          <Note>Faded values come from Default. Artboards pick a mode in the right panel.</Note>
          <Button variant="plain" className="-ms-2.5" onClick={removeMode}>
            Remove mode
          </Button>
        </div>
      )}
    </section>
  );
}
