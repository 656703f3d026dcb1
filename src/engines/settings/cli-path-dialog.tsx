import { Check } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { Button, ErrorLine, SelectField, TextField } from "@/ui";
import { instancePath } from "../instance-path";

const PATH_EXAMPLE = "/absolute/path/to/cli";

interface CliTestResult {
  readonly ok: boolean;
  /** Why the test failed. */
  readonly message?: string;
  readonly version?: string;
}

export interface CliPathDialogProps {
  readonly instance: EngineInstance;
  /** The name of the program that the engine runs if no path is set; may be empty. */
  readonly defaultCli: string;
  readonly onClose: () => void;
  readonly onSaved: () => Promise<void>;
}

/** Chooses the program of an engine. A path is saved only after a successful test, unless the user saves it anyway. */
export function CliPathDialog({ instance, defaultCli, onClose, onSaved }: CliPathDialogProps) {
  const { instanceId, displayName: name, driverKind, cli = "", cliCandidates = [] } = instance;
  const { loaded: found } = useApiResource<{ readonly candidates?: readonly string[] }>(
    `/api/cli-candidates?name=${encodeURIComponent(defaultCli)}`,
  );
  const candidates = found.value?.candidates ?? cliCandidates;
  /**
   * The path that the user typed or selected; a typed one takes precedence. Undefined until the user changes something.
   */
  const [choice, setChoice] = useState<{ readonly typed: string; readonly selected: string }>();
  const { typed, selected } = choice ?? (candidates.includes(cli) ? cliChoice("", cli) : cliChoice(cli, ""));
  const [result, setResult] = useState<CliTestResult>();
  const { isRunning, error, run, clearError } = useAction({ title: name });
  const pathField = useRef<HTMLInputElement>(null);

  const chosen = typed.trim() || selected;
  const canTest = chosen !== "" && chosen !== cli;
  const hasFailed = result?.ok === false;

  function changeChoice(next: typeof choice) {
    setChoice(next);
    setResult(undefined);
  }
  async function savePath() {
    await fetchLocalApi(instancePath(instanceId), { method: "PATCH", json: { cli: chosen } });
    await onSaved();
    onClose();
  }
  function testAndSave(event: FormEvent) {
    event.preventDefault();
    if (!canTest) return;
    void run(async () => {
      const json = { cli: chosen, driver: driverKind };
      const tested = await fetchLocalApi<CliTestResult>("/api/cli-test", { method: "POST", json });
      setResult(tested);
      if (tested.ok) await savePath();
    });
  }
  function returnToPathField() {
    setResult(undefined);
    clearError();
    pathField.current?.focus();
  }
  return (
    <form className="grid grid-cols-1 gap-2 rounded-lg bg-inset p-3" onSubmit={testAndSave}>
      {candidates.length > 0 && (
        <SelectField
          label={translate("engines.detectedAria", { name })}
          value={typed.trim() ? "" : selected}
          disabled={isRunning}
          onChange={({ target }) => changeChoice(cliChoice("", target.value))}
        >
          <option value="">{translate("engines.selectBinary")}</option>
          {candidates.map((path) => (
            <option key={path}>{path}</option>
          ))}
        </SelectField>
      )}
      <TextField
        ref={pathField}
        label={translate("engines.customAria", { name })}
        value={typed}
        placeholder={candidates.length > 0 ? translate("engines.manualPath") : PATH_EXAMPLE}
        spellCheck={false}
        disabled={isRunning}
        onChange={({ target }) => changeChoice(cliChoice(target.value, selected))}
      />
      {hasFailed && result.message && (
        <p role="alert" className="wrap-anywhere text-sm text-warning">
          {translate("engines.testFailed", { message: result.message })}
        </p>
      )}
      {result?.ok && result.version && (
        <p role="status" className="text-sm text-success">
          {translate("engines.testPassed", { version: result.version })}
        </p>
      )}
      <ErrorLine text={error} />
      <div className="flex flex-wrap justify-end gap-2 [--color-raised:var(--color-card)]">
        <Button disabled={isRunning} onClick={onClose}>
          {translate("common.cancel")}
        </Button>
        {hasFailed ? (
          <>
            <Button disabled={isRunning} onClick={returnToPathField}>
              {translate("engines.editPath")}
            </Button>
            <Button busy={isRunning} onClick={() => void run(savePath)}>
              {translate("engines.saveAnyway")}
            </Button>
          </>
        ) : (
          <Button
            type="submit"
            icon={<Check className="size-3.5" />}
            busy={isRunning}
            disabled={!isRunning && !canTest}
          >
            {translate("common.save")}
          </Button>
        )}
      </div>
    </form>
  );
}

function cliChoice(typed: string, selected: string) {
  return { typed, selected };
}
