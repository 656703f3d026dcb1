import { ignored } from "@shared/errors/ignored";
import { X } from "lucide-react";
import { useEffect, useState } from "react";
import { useObservable } from "@/lib/observable/observable";
import { useAppStore, useDispatch } from "@/store";
import { Banner, IconButton } from "@/ui";
import { LocalVmPane } from "./local-vm-pane";
import { useNativeViewsCovered } from "./native-view-cover";
import { chooseForSlot, fillSlots, type PaneSlots, type SlotIndex } from "./pane-slots";
import { WorkspaceControl } from "./workspace-control";

export interface LocalVmWorkspaceProps {
  /** The bot for which the workspace was opened. */
  readonly primaryBotId: string;
  readonly overlayOpen: boolean;
  readonly onClose: () => void;
  /** Leaves the workspace and opens the bot's computer panel. */
  readonly onOpenComputer: (botId: string) => void;
}

/** Shows the live desktops of two bots' Local VMs side by side. At most one of them accepts input. */
export function LocalVmWorkspace({ primaryBotId, overlayOpen, onClose, onOpenComputer }: LocalVmWorkspaceProps) {
  const vmBots = useAppStore(({ bots }) => bots.filter(({ hidden, computer }) => !hidden && computer === "vm"));
  const heldIds = useAppStore(({ computerControl }) =>
    Object.keys(computerControl).filter((id) => computerControl[id]?.held),
  );
  const [slots, setSlots] = usePaneSlots(
    vmBots.map(({ id }) => id),
    primaryBotId,
  );
  const control = useWorkspaceControl(slots);
  const { controlledId, isBusy, error } = useObservable(control.state);
  const obscured = useNativeViewsCovered(overlayOpen);

  async function assignBotToSlot(slot: SlotIndex, botId: string | undefined) {
    const current = slots[slot];
    if (isBusy || botId === current) return;
    if (current !== undefined && current === controlledId && !(await control.releaseControl())) return;
    setSlots((now) => chooseForSlot(now, slot, botId));
  }
  async function releaseControlThen(next: () => void) {
    if (await control.releaseControl()) next();
  }

  return (
    <main className="flex min-w-0 flex-1 flex-col">
      <header className="flex min-h-13.5 flex-none items-center justify-between gap-3 border-b px-4 py-2">
        <div className="min-w-0">
          <h1 className="font-semibold">Local VM workspace</h1>
          <p className="text-ink-secondary text-sm">
            Two live desktops · one active controller · watch-only by default
          </p>
        </div>
        <IconButton
          icon={<X />}
          label="Close Local VM workspace"
          disabled={isBusy}
          onClick={() => void releaseControlThen(onClose)}
        />
      </header>
      {error && (
        <div className="px-4 pt-3">
          <Banner>{error}</Banner>
        </div>
      )}
      <div className="grid min-h-0 flex-1 grid-cols-2 gap-3 p-4 max-md:grid-cols-1">
        {([0, 1] as const).map((slot) => {
          const botId = slots[slot];
          return (
            <LocalVmPane
              key={slot}
              slot={slot}
              bot={vmBots.find(({ id }) => id === botId)}
              vmBots={vmBots}
              otherBotId={slots[slot === 0 ? 1 : 0]}
              obscured={obscured}
              active={botId !== undefined && botId === controlledId}
              heldElsewhere={botId !== undefined && botId !== controlledId && heldIds.includes(botId)}
              controlPending={isBusy}
              onSelect={(chosen) => void assignBotToSlot(slot, chosen)}
              onTake={() => void control.takeControlOfSlot(slot)}
              onRelease={() => void control.releaseControl()}
              onOpenComputer={(id) => void releaseControlThen(() => onOpenComputer(id))}
            />
          );
        })}
      </div>
    </main>
  );
}

/** The panes' bots. An empty pane is filled when the list of bots with a VM changes. */
function usePaneSlots(vmBotIds: readonly string[], primaryBotId: string) {
  const list = vmBotIds.join(" ");
  const [filledFor, setFilledFor] = useState(list);
  const [slots, setSlots] = useState<PaneSlots>(() => fillSlots([primaryBotId, undefined], vmBotIds));
  if (list !== filledFor) {
    setFilledFor(list);
    setSlots(fillSlots(slots, vmBotIds));
  }
  return [slots, setSlots] as const;
}

function useWorkspaceControl(slots: PaneSlots): WorkspaceControl {
  const dispatch = useDispatch();
  const [control] = useState(
    () =>
      new WorkspaceControl((botId, { held, helpReason }) =>
        dispatch({ type: "computerControl", botId, held, helpReason }),
      ),
  );
  const [left, right] = slots;
  useEffect(() => {
    control.setSlots([left, right]);
    void (async () => {
      for (const botId of [left, right]) {
        if (botId) await control.refresh(botId).catch(ignored("taking control reads the state again"));
      }
    })();
  }, [control, left, right]);
  useEffect(() => () => control.closeWorkspace(), [control]);
  return control;
}
