import { Suspense, useState } from "react";
import { ApprovalModeMenu, FullAccessDialog, LocalAutoModeDialog } from "@/agent-requests";
import { lazy } from "@/lib/language/use-language";
import type { ApprovalMode } from "@/lib/records/approval";
import type { BotPatch } from "@/store";
import { SettingsCard, Switch } from "@/ui";
import type { SectionWithUnstoredProps } from "./use-bot-settings-derived";

const KEEP_GOING = "Keep going until the plan is done";

const ChiefOfStaffCard = lazy(async () => ({ default: (await import("./team/chief-of-staff-card")).ChiefOfStaffCard }));

export function BotPermissionsSection({ bot, derived, showsUnstored = false }: SectionWithUnstoredProps) {
  const { patch, engine, approvalMode } = derived;
  const [warningFor, setWarningFor] = useState<ApprovalMode>();
  const thread = bot.tasks.find(({ threadId }) => threadId === bot.threadId);
  const worksOnThisPc = bot.computer === "local" || thread?.execution !== undefined;
  const closeWarning = () => setWarningFor(undefined);

  function selectMode(mode: ApprovalMode) {
    if (bot.busy) return;
    if (mode === "full" || (mode === "auto" && worksOnThisPc)) setWarningFor(mode);
    else patch({ approvalMode: mode });
  }
  function confirmMode(consent: BotPatch) {
    closeWarning();
    patch({ approvalMode: warningFor, ...consent });
  }

  return (
    <>
      <SettingsCard
        title="Approval level"
        subtitle="For routines, delegated work and every thread without a level of its own. A thread gets its own level from its composer."
      >
        <ApprovalModeMenu
          wide
          mode={approvalMode}
          engine={engine ?? { displayName: bot.name, driverKind: "" }}
          disabled={bot.busy}
          onSelect={selectMode}
        />
      </SettingsCard>
      <SettingsCard
        title={KEEP_GOING}
        subtitle={`When a turn ends with steps of its plan still open, ${bot.name} carries on by itself, up to 3 times in a row. Never after you press Stop, after an error, or when it asked you something.`}
        action={
          <Switch
            aria-label={KEEP_GOING}
            checked={bot.keepGoing}
            onClick={() => patch({ keepGoing: !bot.keepGoing })}
          />
        }
      />
      {showsUnstored && (
        <Suspense>
          <ChiefOfStaffCard bot={bot} derived={derived} />
        </Suspense>
      )}
      {warningFor === "full" && (
        <FullAccessDialog
          scope="bot"
          onCancel={closeWarning}
          onConfirm={() => confirmMode({ confirmFullAccess: true })}
        />
      )}
      {warningFor === "auto" && (
        <LocalAutoModeDialog onCancel={closeWarning} onConfirm={() => confirmMode({ acknowledgeLocalAuto: true })} />
      )}
    </>
  );
}
