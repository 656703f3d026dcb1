import { Suspense } from "react";
import { translate } from "@/lib/language/translate";
import { ProviderKeyRow } from "@/provider-keys";
import { SettingsCard } from "@/ui";
import type { ComputerCheck } from "../check/use-computer-check";
import type { ThreadComputer } from "../check/use-thread-computer";
import { RoutinesLink } from "./routines-link";
import { ScreenView } from "./screen-view";
import { WorksOn } from "./works-on";

interface ScreenTabProps {
  readonly thread: ThreadComputer;
  readonly check: ComputerCheck;
  readonly visible: boolean;
  readonly onOpenRoutines: () => void;
  readonly onOpenWorkspace?: (botId: string) => void;
}

/**
 * The Computer tab of a bot whose computer has no file view: its screen, the choice of where it works, and its
 * routines.
 */
export function ScreenTab({ thread, check, visible, onOpenRoutines, onOpenWorkspace }: ScreenTabProps) {
  return (
    <ScreenView thread={thread} check={check} visible={visible} onOpenWorkspace={onOpenWorkspace}>
      {check.phase === "unconfigured" && (
        <Suspense>
          <SettingsCard subtitle={translate("computer.addBoxKey")}>
            <ProviderKeyRow section="box" onSaved={(isConfigured) => isConfigured && check.recheck()} />
          </SettingsCard>
        </Suspense>
      )}
      <WorksOn thread={thread} />
      <RoutinesLink botId={thread.bot.id} onOpen={onOpenRoutines} />
    </ScreenView>
  );
}
