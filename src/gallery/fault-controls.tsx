import { useSyncExternalStore } from "react";
import { SelectField } from "@/ui";
import type { ScriptedServer } from "./server/scripted-server";

const DELAYS_MS = [0, 500, 3000];

const REFUSALS = [
  { refuse: "none", label: "Refuse nothing" },
  { refuse: "writes", label: "Refuse writes" },
  { refuse: "all", label: "Refuse everything" },
] as const;

export function FaultControls({ server }: { readonly server: ScriptedServer }) {
  const faults = useSyncExternalStore(server.onFaultsChange, server.faults);
  const { delayMs = 0, refuse = "none" } = faults;
  // Include the current delay, because a test may have set one that is not a preset.
  const delays = [...new Set([...DELAYS_MS, delayMs])];
  return (
    <>
      <SelectField
        label="Delay"
        value={delayMs}
        onChange={({ target }) => server.setFaults({ ...faults, delayMs: Number(target.value) })}
      >
        {delays.map((ms) => (
          <option key={ms} value={ms}>
            {ms === 0 ? "No delay" : `Delay ${ms / 1000} s`}
          </option>
        ))}
      </SelectField>
      <SelectField
        label="Refuse"
        value={refuse}
        onChange={({ target }) =>
          server.setFaults({ ...faults, refuse: REFUSALS[target.selectedIndex]?.refuse ?? "none" })
        }
      >
        {REFUSALS.map((option) => (
          <option key={option.refuse} value={option.refuse}>
            {option.label}
          </option>
        ))}
      </SelectField>
    </>
  );
}
