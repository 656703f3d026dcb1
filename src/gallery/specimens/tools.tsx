import { useState } from "react";
import { ToolActivityRow, VerificationPanel } from "@/chat";
import { createAppStore } from "@/store/app-store";
import { AppStoreContext } from "@/store/hooks";
import { SAMPLE_CALLS } from "./sample-calls";
import { Specimen } from "./specimen";

const CONTEXT = { kind: "bot", botId: "sample", threadId: "sample" } as const;
const STEPS = [
  { id: "1", label: "npm test", command: "npm test", verified: false, dryRun: false, status: "failed" },
  {
    id: "2",
    label: "deploy",
    command: "control:deploy --env prod deploy",
    verified: true,
    dryRun: false,
    status: "passed",
  },
  { id: "3", label: "git push", command: "git push --dry-run", verified: false, dryRun: true, status: "running" },
] as const;

/** Every kind of tool call, as the transcript renders it. */
export function Tools() {
  const [store] = useState(createAppStore);
  const noop = () => {};
  return (
    <AppStoreContext value={store}>
      {Object.entries(SAMPLE_CALLS).map(([name, calls]) => (
        <Specimen key={name} name={`ToolActivityRow: ${name}`}>
          <div className="w-full [--line:color-mix(in_oklab,#009957_48%,transparent)]">
            {calls.map(({ place, ...tool }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the sample list never changes
              <ToolActivityRow key={index} tool={tool} place={place} showContext={CONTEXT} />
            ))}
          </div>
        </Specimen>
      ))}
      <Specimen name="VerificationPanel">
        <div className="grid w-full grid-cols-1 gap-2">
          <VerificationPanel steps={STEPS} canSave staged={false} folded onSave={noop} onDismiss={noop} />
          <VerificationPanel steps={STEPS} canSave staged={false} onSave={noop} onDismiss={noop} />
          <VerificationPanel steps={STEPS} canSave staged onSave={noop} onDismiss={noop} />
        </div>
      </Specimen>
    </AppStoreContext>
  );
}
