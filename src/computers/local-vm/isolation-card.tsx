import { translate } from "@/lib/language/translate";
import { SelectField, SettingsCard, Spinner } from "@/ui";
import { BUSY_PROPS } from "@/ui/button";
import { classNames } from "@/ui/class-names";
import type { VmMode } from "./local-vm-status";
import type { LocalVm } from "./use-local-vm";

const MODES: readonly VmMode[] = ["shared", "per-bot"];
const INSTANCE_LIMITS = [1, 2, 3, 4];

/** Chooses between one desktop for all bots and one for each. */
export function IsolationCard({ vm: { status, pendingPolicy, savePolicy } }: { readonly vm: LocalVm }) {
  return (
    <SettingsCard title={translate("vm.isolation.title")} subtitle={translate("vm.isolation.subtitle")}>
      <div className="flex flex-wrap items-center gap-3">
        {/* biome-ignore lint/a11y/useSemanticElements: these are toggle buttons, not form fields */}
        <div
          role="group"
          aria-label={translate("vm.isolation.title")}
          className="inline-flex gap-0.5 rounded-md bg-inset p-0.5 inset-ring inset-ring-hairline"
        >
          {MODES.map((mode) => (
            <button
              key={mode}
              type="button"
              aria-pressed={status?.mode === mode}
              disabled={!status}
              className={classNames(
                "min-h-control rounded-sm px-2.5 font-medium transition-colors disabled:opacity-45 aria-busy:opacity-45",
                status?.mode === mode ? "bg-raised-hover" : "text-ink-secondary enabled:hover:text-ink",
              )}
              onClick={() => status && savePolicy({ mode, maxInstances: status.max_instances })}
              {...(pendingPolicy && BUSY_PROPS)}
            >
              {translate(mode === "shared" ? "vm.isolation.shared" : "vm.isolation.perBot")}
            </button>
          ))}
        </div>
        {pendingPolicy && (
          <span role="status" className="flex items-center gap-1.5 text-ink-secondary">
            <Spinner />
            {translate("vm.saving")}
          </span>
        )}
      </div>
      {status?.mode === "per-bot" && (
        <div className="mt-4 flex items-center gap-4">
          <div className="min-w-0 flex-1">
            <p className="font-medium">{translate("vm.isolation.max")}</p>
            <p className="mt-0.5 text-ink-secondary text-sm">{translate("vm.isolation.maxDetail")}</p>
          </div>
          <SelectField
            label={translate("vm.isolation.maxAria")}
            value={pendingPolicy?.maxInstances ?? status.max_instances}
            onChange={({ target }) => savePolicy({ mode: "per-bot", maxInstances: Number(target.value) })}
          >
            {INSTANCE_LIMITS.map((limit) => (
              <option key={limit}>{limit}</option>
            ))}
          </SelectField>
        </div>
      )}
    </SettingsCard>
  );
}
