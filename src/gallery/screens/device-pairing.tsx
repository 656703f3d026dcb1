import { useState } from "react";
import { PhonePairingFlow, usePhonePairing } from "@/remote-access";
import { SegmentedControl } from "@/ui";
import { CompanionControls } from "../remote-access/companion-controls";
import { ScriptedShell } from "../remote-access/scripted-shell";

const shell = new ScriptedShell();

/** Device pairing, as a step of the first-run flow. */
export function Screen() {
  const [intro, setIntro] = useState<"full" | "compact">("full");
  return (
    <main className="min-w-0 flex-1 overflow-y-auto p-4 md:p-8">
      <div className="mx-auto grid max-w-160 gap-6">
        <div className="flex flex-wrap items-center justify-between gap-3">
          <h1 className="font-semibold text-xl">Device pairing</h1>
          <SegmentedControl
            label="Introduction"
            options={[
              { value: "full", label: "Full" },
              { value: "compact", label: "Compact" },
            ]}
            value={intro}
            onChange={setIntro}
          />
        </div>
        <Pairing compactHeader={intro === "compact"} />
      </div>
    </main>
  );
}

function Pairing({ compactHeader }: { readonly compactHeader: boolean }) {
  const controller = usePhonePairing("mara@example.com");
  return <PhonePairingFlow controller={controller} variant="onboarding" compactHeader={compactHeader} />;
}

export function setUpServer(): void {
  shell.installBridge();
}

export function ServerControls() {
  return <CompanionControls shell={shell} />;
}
