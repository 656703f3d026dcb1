import { TriangleAlert } from "lucide-react";
import { useRef } from "react";
import type { Bot } from "@/lib/records/bot";
import { Button, LoadingLine, LoadingPicture, SelectField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { NATIVE_VIEW_HOST } from "./native-view-cover";
import { LOCAL_VM_VIEW_IDS, type SlotIndex } from "./pane-slots";
import { useNativeView } from "./use-native-view";

interface LocalVmPaneProps {
  readonly slot: SlotIndex;
  readonly bot: Bot | undefined;
  /** The bots to choose from. */
  readonly vmBots: readonly Bot[];
  readonly otherBotId: string | undefined;
  readonly obscured: boolean;
  /** Whether the user controls this VM here. */
  readonly active: boolean;
  readonly heldElsewhere: boolean;
  /** Whether control of either VM is changing. */
  readonly controlPending: boolean;
  readonly onSelect: (botId: string | undefined) => void;
  readonly onTake: () => void;
  readonly onRelease: () => void;
  readonly onOpenComputer: (botId: string) => void;
}

/** One half of the workspace: the selection of a bot, its state, and the placeholder for its live desktop. */
export function LocalVmPane(props: LocalVmPaneProps) {
  const { slot, bot, vmBots, otherBotId, obscured, active, heldElsewhere, controlPending } = props;
  const placeholder = useRef<HTMLDivElement>(null);
  const native = useNativeView({ viewId: LOCAL_VM_VIEW_IDS[slot], bot, obscured, placeholder });
  const { readiness, view } = native;
  const isLive = readiness?.isReady === true && view.status === "ready" && view.open;
  return (
    <section
      aria-label={bot ? `${bot.name}'s Local VM` : `Pane ${slot + 1}`}
      className={classNames(
        "flex min-h-0 min-w-0 flex-col rounded-t-lg p-0.5", // The outline must lie outside the native view, which would cover it.
        active ? "inset-ring-2 inset-ring-accent" : "inset-ring inset-ring-hairline",
      )}
    >
      <header className="flex items-center gap-2 px-2.5 py-2 max-md:flex-wrap">
        <SelectField
          label={`Local VM for pane ${slot + 1}`}
          className="min-w-24 flex-1"
          value={bot?.id ?? ""}
          disabled={controlPending}
          onChange={({ target }) => props.onSelect(target.value || undefined)}
        >
          <option value="">Choose a Local VM bot</option>
          {vmBots.map(({ id, name }) => (
            <option key={id} value={id} disabled={id === otherBotId}>
              {name}
            </option>
          ))}
        </SelectField>
        {bot && (
          <span role="status" className="flex min-w-0 items-center gap-1.5 text-ink-secondary text-sm">
            <span className={classNames("size-1.5 flex-none rounded-full", dotColor(active, view.status))} />
            <span className="truncate">{statusText(props, native)}</span>
          </span>
        )}
        {bot && active && (
          <Button busy={controlPending} onClick={props.onRelease}>
            Hand back
          </Button>
        )}
        {bot && !active && (
          <Button
            title="Pause only this bot and enable keyboard and pointer input in this pane"
            busy={controlPending}
            disabled={!isLive || heldElsewhere}
            onClick={props.onTake}
          >
            {heldElsewhere ? "Held elsewhere" : "Take control"}
          </Button>
        )}
      </header>
      <div
        ref={placeholder}
        {...{ [NATIVE_VIEW_HOST]: "" }}
        className="grid min-h-0 flex-1 place-items-center bg-inset p-4 text-center text-ink-secondary"
      >
        <Placeholder {...props} native={native} />
      </div>
    </section>
  );
}

type NativeView = ReturnType<typeof useNativeView>;

/** The content behind the native view, visible while the view is hidden or missing. */
function Placeholder({ bot, onOpenComputer, native }: LocalVmPaneProps & { readonly native: NativeView }) {
  const { readiness, view, error, retry } = native;
  if (!bot) return <p>Choose another bot configured for a Local VM.</p>;
  if (!readiness && !error) return <LoadingLine>Checking {bot.name}'s VM…</LoadingLine>;
  if (readiness?.isReady && view.status !== "error" && !error) return <LoadingPicture label="Connecting live view…" />;
  return (
    <div className="flex flex-col items-center gap-3">
      <TriangleAlert className="size-5 text-warning" />
      <p>{error || `${bot.name}'s Local VM ${problemOf(readiness?.container)}`}</p>
      <div className="flex flex-wrap justify-center gap-2">
        <Button onClick={retry}>Retry status</Button>
        <Button onClick={() => onOpenComputer(bot.id)}>Open Computer</Button>
      </div>
    </div>
  );
}

function problemOf(container: string | undefined): string {
  if (container === "missing") return "has not been created.";
  return container === "stopped" ? "is stopped." : "is not ready for a live view.";
}

function statusText({ active, heldElsewhere }: LocalVmPaneProps, { readiness, view }: NativeView): string {
  if (active) return "You have control";
  if (heldElsewhere) return "Control held elsewhere";
  if (!readiness) return "Checking VM";
  if (readiness.container === "missing") return "VM not created";
  if (readiness.container === "stopped") return "VM stopped";
  if (!readiness.isReady) return "VM unavailable";
  if (view.status === "error") return "Viewer unavailable";
  return view.status === "ready" ? "Live · watch-only" : "Connecting viewer";
}

function dotColor(active: boolean, status: string): string {
  if (active) return "bg-accent";
  if (status === "ready") return "bg-success";
  return status === "error" ? "bg-danger" : "bg-ink-tertiary";
}
