import { type FormEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { useStore } from "@/store";
import { Button, Disclosure, ErrorLine, Field, TextField } from "@/ui";
import { instancePath } from "../instance-path";

const MAX_NAME_LENGTH = 80;
const MAX_PATH_LENGTH = 4096;

export interface EngineAccountFormProps {
  /** The account to edit; missing for a new one. */
  readonly instance?: EngineInstance;
  readonly disabled?: boolean;
  readonly onSaved: () => void;
  readonly onCancel?: () => void;
}

/** The name and the configuration directory of a Claude account. */
export function EngineAccountForm({ instance, disabled = false, onSaved, onCancel }: EngineAccountFormProps) {
  const savedName = instance?.displayName ?? "";
  const savedDirectory = instance?.claudeAccount?.configDir ?? "";
  const [name, setName] = useState(savedName);
  const [directory, setDirectory] = useState(savedDirectory);
  const { isRunning, error, run } = useAction({ title: instance?.displayName ?? translate("engines.account.add") });
  const { refreshInstances } = useStore();

  const displayName = name.trim();
  const configDir = directory.trim();
  const isChanged = !instance || displayName !== savedName || configDir !== savedDirectory;
  const clearsDirectory = savedDirectory !== "" && configDir === "";
  const canSave = !disabled && displayName !== "" && isChanged && !clearsDirectory;

  function saveAccount(event: FormEvent) {
    event.preventDefault();
    if (!canSave) return;
    void run(async (attemptId) => {
      await fetchLocalApi(instance ? instancePath(instance.instanceId) : "/api/instances/claude-accounts", {
        method: instance ? "PATCH" : "POST",
        json: { displayName, ...(configDir && { configDir }) },
        attemptId,
      });
      await refreshInstances();
    }, onSaved);
  }
  return (
    <form className="grid grid-cols-1 gap-3" onSubmit={saveAccount}>
      <Field label={translate("engines.account.name")}>
        {(id) => (
          <TextField
            id={id}
            required
            value={name}
            maxLength={MAX_NAME_LENGTH}
            placeholder={translate("engines.account.namePlaceholder")}
            disabled={isRunning || disabled}
            onChange={({ target }) => setName(target.value)}
          />
        )}
      </Field>
      <Disclosure label={translate("engines.account.advanced")}>
        <Field
          label={translate("engines.account.configDir")}
          help={
            <>
              <p>{translate("engines.account.configDirHint")}</p>
              {instance && <p className="mt-1 text-warning">{translate("engines.account.changeDirHint")}</p>}
            </>
          }
        >
          {(id) => (
            <TextField
              id={id}
              value={directory}
              maxLength={MAX_PATH_LENGTH}
              spellCheck={false}
              className="font-mono"
              placeholder={translate(instance ? "engines.account.defaultDir" : "engines.account.configDirPlaceholder")}
              disabled={isRunning || disabled}
              onChange={({ target }) => setDirectory(target.value)}
            />
          )}
        </Field>
      </Disclosure>
      {!instance && <p className="text-ink-secondary text-sm">{translate("engines.account.addHint")}</p>}
      <ErrorLine text={error} />
      <div className="flex flex-wrap gap-2">
        {onCancel && (
          <Button size="large" disabled={isRunning} onClick={onCancel}>
            {translate("common.cancel")}
          </Button>
        )}
        <Button
          type="submit"
          size="large"
          variant={instance ? "raised" : "accent"}
          busy={isRunning}
          disabled={!canSave && !isRunning}
        >
          {translate(instance ? "common.save" : "engines.account.add")}
        </Button>
      </div>
    </form>
  );
}
