import type { Agent, Workspace } from "@shared/code/daemon-protocol";
import { Info } from "lucide-react";
import { useId, useState } from "react";
import { shareChat } from "../state/phone-access";
import { runAction, usePageState } from "../state/store";
import { IconButton, Switch } from "../ui/controls";

/** A button that opens a chat's details: its working folder, and whether the phone may control it. */
export function ChatDetails({ agent, workspace }: { readonly agent: Agent; readonly workspace: Workspace }) {
  const { phoneAccess } = usePageState();
  const [isBusy, setBusy] = useState(false);
  const panelId = useId();
  const isShared = phoneAccess?.sharedChats.includes(agent.id);

  async function setShared(isOn: boolean) {
    setBusy(true);
    await runAction(() => shareChat(agent.id, isOn), `share ${agent.id}`);
    setBusy(false);
  }
  return (
    <>
      <IconButton label="Chat details" aria-haspopup="dialog" popoverTarget={panelId}>
        <Info />
      </IconButton>
      <div
        id={panelId}
        popover="auto"
        role="dialog"
        aria-label="Chat details"
        className="top-12 right-4 left-auto w-80 rounded-lg bg-card p-4 text-ink shadow-md"
      >
        <p className="text-sm text-ink-secondary">Folder</p>
        <p className="fact wrap-anywhere">{workspace.folder}</p>
        <div className="mt-3 flex items-center gap-4 border-t border-hairline pt-3">
          <div className="flex-1">
            <p className="font-medium">Remote Control</p>
            <p className="text-sm text-ink-secondary">
              {phoneAccess?.isOn
                ? "Follow and steer this chat from your phone."
                : "For your phone. Also turn on phone access in Settings."}
            </p>
          </div>
          <Switch label="Remote Control" isOn={isShared} isBusy={isBusy} onChange={setShared} />
        </div>
      </div>
    </>
  );
}
