import type { SubmitEvent } from "react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { useSavedText } from "@/lib/settings/use-saved-text";
import { useAppStore, useSaveConfig } from "@/store";
import { ErrorLine, Field, TextField } from "@/ui";
import { SaveKeyButton } from "./save-key-button";

const EXAMPLE_URL = "https://openrouter.ai/api/v1";

/** Edits the URL of the server for which the OpenAI-compatible key is valid. */
export function OpenAiCompatUrlRow() {
  const saved = useAppStore(({ config }) => config?.openaiCompat?.url ?? "");
  const [typed, setTyped] = useSavedText(saved);
  const saveConfig = useSaveConfig();
  const { isRunning, error, run } = useAction({ title: translate("keys.openaiCompat.url") });
  const url = typed.trim();

  function save(event: SubmitEvent) {
    event.preventDefault();
    if (url !== saved) void run(() => saveConfig({ openaiCompat: { url } }, { method: "PUT" }));
  }
  return (
    // The server validates the address; the browser's own validation would reject one without a scheme.
    <form noValidate onSubmit={save}>
      <Field label={translate("keys.openaiCompat.url")} help={translate("keys.openaiCompat.urlHint")}>
        {(id) => (
          <div className="flex flex-wrap gap-2">
            <TextField
              id={id}
              type="url"
              placeholder={EXAMPLE_URL}
              spellCheck={false}
              className="min-w-0 flex-1 basis-48 font-mono"
              value={typed}
              onChange={({ target }) => setTyped(target.value)}
            />
            <SaveKeyButton busy={isRunning} disabled={url === saved} />
          </div>
        )}
      </Field>
      <ErrorLine text={error} />
    </form>
  );
}
