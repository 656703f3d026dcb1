import type { ChangeEvent } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { EngineIcon, EngineInstance } from "@/lib/records/engine-instance";
import { useStore } from "@/store";
import { Button, EngineInstanceIcon, ErrorLine, SelectField, Spinner } from "@/ui";
import { instancePath } from "../instance-path";
import { PROVIDER_ICON_LABELS, PROVIDER_ICON_TYPES, readProviderIconFile } from "./provider-icon";

/**
 * Chooses an engine's icon: a preset, an uploaded image, or the default for its kind. The icon changes when the server
 * has saved it.
 */
export function ProviderIconPicker({ instance }: { readonly instance: EngineInstance }) {
  const { instanceId, displayName: name, icon } = instance;
  const { isRunning, error, run } = useAction();
  const { refreshInstances } = useStore();

  const saveIcon = (read: () => Promise<EngineIcon> | EngineIcon | null) =>
    run(async () => {
      const json = { icon: await read() };
      await fetchLocalApi(instancePath(instanceId, "icon"), { method: "PATCH", json });
      await refreshInstances();
    });
  function choosePreset(value: string) {
    if (value === "custom") return;
    void saveIcon(() => (value === "default" ? null : { kind: "preset", preset: value }));
  }
  function upload({ target }: ChangeEvent<HTMLInputElement>) {
    const [file] = target.files ?? [];
    target.value = ""; // otherwise, choosing the same file again would fire no event
    if (file) void saveIcon(() => readProviderIconFile(file));
  }
  return (
    <section aria-label={translate("engines.icon.label")} className="grid grid-cols-1 gap-2">
      <div className="flex flex-wrap items-center gap-3">
        <span className="grid size-10 flex-none place-items-center rounded-md bg-raised">
          <EngineInstanceIcon instance={instance} size={24} />
        </span>
        <div className="flex min-w-0 flex-1 basis-48 flex-wrap items-center gap-x-3 gap-y-1">
          <span aria-hidden className="font-medium">
            {translate("engines.icon.label")}
          </span>
          <SelectField
            label={translate("engines.icon.selectAria", { name })}
            value={icon?.kind === "preset" ? icon.preset : (icon?.kind ?? "default")}
            disabled={isRunning}
            className="min-w-0 flex-1 basis-40"
            onChange={({ target }) => choosePreset(target.value)}
          >
            <option value="default">{translate("engines.icon.default")}</option>
            {icon?.kind === "custom" && <option value="custom">{translate("engines.icon.custom")}</option>}
            {[...PROVIDER_ICON_LABELS].map(([preset, label]) => (
              <option key={preset} value={preset}>
                {label}
              </option>
            ))}
          </SelectField>
        </div>
        {isRunning && <Spinner label={translate("engines.icon.saving")} />}
        {icon && (
          <Button disabled={isRunning} onClick={() => void saveIcon(() => null)}>
            {translate("engines.icon.reset")}
          </Button>
        )}
      </div>
      <p className="text-ink-secondary text-sm">{translate("engines.icon.help")}</p>
      <input
        type="file"
        accept={PROVIDER_ICON_TYPES.join()}
        aria-label={translate("engines.icon.uploadAria", { name })}
        disabled={isRunning}
        className="w-fit max-w-full text-ink-secondary text-sm file:mr-3 file:min-h-control file:rounded-md file:border-0 file:bg-raised file:px-2.5 file:font-medium file:text-ink disabled:opacity-45 file:hover:bg-raised-hover"
        onChange={upload}
      />
      <ErrorLine text={error} />
    </section>
  );
}
