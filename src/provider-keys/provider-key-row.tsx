import { type SubmitEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { useAppStore, useSaveKey } from "@/store";
import { Button, ConnectionHeader, ErrorLine, TextField } from "@/ui";
import { ProviderKeyHelp } from "./provider-key-help";
import { hasProviderKey, type ProviderKeySection, providerKeyCard, storedProviderKey } from "./provider-keys";
import { SaveKeyButton } from "./save-key-button";
import { useKeyTest } from "./use-key-test";

export interface ProviderKeyRowProps {
  readonly section: ProviderKeySection;
  /** The provider that tests the key; without one, the row offers no test. */
  readonly testProvider?: string;
  readonly onSaved?: (isConfigured: boolean) => void;
}

/**
 * Saves, tests and removes one key. The typed key is cleared once it is saved, and the page never receives a saved key.
 */
export function ProviderKeyRow({ section, testProvider, onSaved }: ProviderKeyRowProps) {
  const config = useAppStore((state) => state.config);
  const isConfigured = hasProviderKey(config, section);
  const card = providerKeyCard(section);
  const saveKey = useSaveKey();
  const { isRunning: isSaving, error, run } = useAction({ title: card.label });
  const [typed, setTyped] = useState("");
  const [wasEdited, setEdited] = useState(false);
  const key = typed.trim();

  /**
   * The number of edits and saves. Each of them, like a new configuration, invalidates the result of an earlier test.
   */
  const [changes, setChanges] = useState(0);
  const test = useKeyTest(changes, config);

  function changeKey(text: string) {
    setChanges((count) => count + 1);
    setEdited(true);
    setTyped(text);
  }
  function save(event: SubmitEvent) {
    event.preventDefault();
    if (!key && !isConfigured) return;
    void run(async () => {
      setChanges((count) => count + 1);
      const saved = await saveKey(key, storedProviderKey(section, key));
      setTyped("");
      setEdited(false);
      onSaved?.(hasProviderKey(saved, section));
    });
  }

  const canTest = testProvider !== undefined && (isConfigured || key !== "");
  return (
    <form onSubmit={save}>
      <ConnectionHeader
        label={card.label}
        tag={translate("keys.optional")}
        state={isConfigured && translate("keys.configured")}
      >
        <ProviderKeyHelp card={card} />
      </ConnectionHeader>
      <div className="mt-1 flex flex-wrap gap-2">
        <TextField
          type="password"
          label={card.label}
          placeholder={isConfigured ? translate("keys.replace") : card.placeholder}
          autoComplete="off"
          spellCheck={false}
          disabled={isSaving}
          className="min-w-0 flex-1 basis-48"
          value={typed}
          onChange={({ target }) => changeKey(target.value)}
        />
        <SaveKeyButton
          busy={isSaving}
          disabled={!key && !isConfigured}
          removes={!key && isConfigured && translate("keys.removeKey")}
        />
        {canTest && (
          <Button
            size="large"
            busy={test.isTesting}
            disabled={isSaving || (wasEdited && !key)}
            onClick={() => void test.run(testProvider, key)}
          >
            {translate(test.isTesting ? "keys.testing" : "keys.test")}
          </Button>
        )}
      </div>
      <ErrorLine text={error} />
      <div role="status">
        {test.result && <p className="wrap-anywhere mt-2 text-ink-secondary text-sm">{test.result}</p>}
      </div>
    </form>
  );
}
