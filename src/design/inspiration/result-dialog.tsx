import type { InspirationItem, InspirationPlatform, InspirationStep } from "@shared/design/inspiration";
import { ImagePlus, MessageSquarePlus, Sparkles, X } from "lucide-react";
import { useEffect, useId, useState } from "react";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { useAction } from "@/lib/local-api/use-action";
import { Button, ErrorLine, IconButton, Spinner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ModalLayer } from "@/ui/modal-layer";
import { type AgentChat, useAgentChat, useAgentState, useCurrentChoice } from "../agent/chat/agent-chat";
import { pickAgentChoice } from "../agent/chat/new-chat";
import { onTurnStart } from "../agent/chat/turns";
import { DesignModelPicker } from "../agent/pickers/model-picker";
import { DesignThinkingMenu } from "../agent/pickers/thinking-menu";
import { PLATFORM_NAMES } from "./kinds";
import { attachResult, insertResult, recreateResult } from "./use-result";

interface ResultDialogProps {
  readonly item: InspirationItem;
  readonly platform: InspirationPlatform;
  readonly onClose: () => void;
}

/** Shows a search result at full size, with buttons to use it in the design. */
export function ResultDialog({ item, platform, onClose }: ResultDialogProps) {
  const titleId = useId();
  const steps = item.screens?.toSorted((one, other) => one.position - other.position) ?? [];
  const [shown, setShown] = useState(steps.find(({ image }) => image)?.image ?? item.image);
  const isPhone = platform === "ios";
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-labelledby={titleId}
      onClose={onClose}
      backdropClassName="items-center justify-center p-6"
      className={classNames(
        "flex h-full max-h-200 w-full overflow-clip rounded-xl bg-card shadow-lg transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0",
        isPhone ? "max-w-190" : "max-w-290",
      )}
    >
      <div className="flex min-w-0 flex-1 flex-col bg-inset">
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard */}
        <section aria-label="Picture" tabIndex={0} className="min-h-0 flex-1 overflow-y-auto p-6 -outline-offset-2">
          {shown && (
            <img
              src={shown}
              alt={item.name || "Untitled"}
              draggable={false}
              className={classNames("mx-auto block rounded-lg shadow-md", isPhone ? "w-75" : "w-full")}
            />
          )}
        </section>
        {steps.length > 1 && <Steps steps={steps} shown={shown} onShow={setShown} />}
      </div>
      <aside className="flex w-75 flex-none flex-col gap-4 overflow-y-auto p-5">
        <header className="flex items-start gap-2">
          <div className="min-w-0 flex-1">
            <h2 id={titleId} className="wrap-break-word font-semibold text-xl">
              {item.name || "Untitled"}
            </h2>
            <p className="mt-1 text-ink-secondary">
              {describeKind(item)} · {PLATFORM_NAMES[platform]}
            </p>
          </div>
          <IconButton icon={<X />} label="Close" onClick={onClose} />
        </header>
        <Actions item={item} platform={platform} shown={shown} />
      </aside>
    </ModalLayer>
  );
}

function describeKind({ kind, screens = [] }: InspirationItem): string {
  if (kind === "flow") return `A flow · ${screens.length} screens`;
  return kind === "section" ? "A website section" : "A screen";
}

interface StepsProps {
  readonly steps: readonly InspirationStep[];
  readonly shown: string | null;
  readonly onShow: (image: string | null) => void;
}

function Steps({ steps, shown, onShow }: StepsProps) {
  return (
    <div className="flex flex-none gap-2 overflow-x-auto border-t p-3">
      {steps.map(({ id, image, position }) => (
        <button
          key={`${position} ${id}`}
          type="button"
          aria-label={`Step ${position}`}
          aria-pressed={image === shown}
          className="h-24 flex-none overflow-clip rounded-md bg-raised ring ring-hairline aria-pressed:ring-2 aria-pressed:ring-accent"
          onClick={() => onShow(image)}
        >
          {image && <img src={image} alt="" draggable={false} className="h-full w-auto" />}
        </button>
      ))}
    </div>
  );
}

type ResultAction = (chat: AgentChat, item: InspirationItem, platform: InspirationPlatform) => Promise<void>;

interface ActionsProps extends Pick<ResultDialogProps, "item" | "platform"> {
  /** The URL of the picture on show; for a flow, that of the chosen step. */
  readonly shown: string | null;
}

function Actions({ item, platform, shown }: ActionsProps) {
  const chat = useAgentChat();
  const choice = useCurrentChoice();
  const [started, setStarted] = useState<ResultAction>();
  const { isRunning, error, run } = useAction({ title: `${item.name || "The picture"} could not be used` });
  const isRecreating = isRunning && started === recreateResult;
  // Inspiration closes as soon as the agent's turn is running, unless the user has closed this dialog to search on.
  useEffect(
    () => (isRecreating ? onTurnStart(chat, () => chat.editor.set({ inspirationOpen: false })) : undefined),
    [chat, isRecreating],
  );
  const propsOf = (action: ResultAction, used = item) => ({
    size: "large" as const,
    busy: isRunning && started === action,
    onClick() {
      setStarted(() => action);
      void run(
        () => action(chat, used, platform),
        () => chat.editor.set({ inspirationOpen: false }),
      );
    },
  });
  const isFlow = item.kind === "flow";
  const shownItem = { ...item, screens: [{ id: item.id, image: shown, position: 1 }] };
  return (
    <>
      <p className="text-ink-secondary">
        {isFlow
          ? "The agent makes an artboard for each screen (up to six) and builds them with real, editable layers."
          : "The agent makes a new artboard and builds this with real, editable layers: frames, text and images, not a picture of it."}
      </p>
      <BuildWith isDisabled={isRunning} />
      <div className="flex flex-col gap-2">
        <Button {...propsOf(recreateResult)} variant="accent" icon={<Sparkles />} disabled={isRunning || !choice}>
          {isFlow ? "Recreate the flow" : "Recreate in this design"}
        </Button>
        <Button {...propsOf(attachResult)} icon={<MessageSquarePlus />} disabled={isRunning}>
          Use in a prompt
        </Button>
        <Button {...propsOf(insertResult, shownItem)} icon={<ImagePlus />} disabled={isRunning}>
          Add as an image
        </Button>
        <ErrorLine text={bridgeErrorText(error)} />
      </div>
    </>
  );
}

/** A picker for the model that rebuilds the design. It shares its choice with the agent's panel. */
function BuildWith({ isDisabled }: { readonly isDisabled: boolean }) {
  const chat = useAgentChat();
  const engines = useAgentState((state) => state.engines);
  const choice = useCurrentChoice();
  return (
    <section aria-label="Build with" className="rounded-lg border p-3">
      <h3 className="font-medium text-sm">Build with</h3>
      <div className="-mx-2 mt-1 flex flex-wrap items-center">
        {engines && choice ? (
          <>
            <DesignModelPicker
              engines={engines}
              choice={choice}
              disabled={isDisabled}
              placement="down"
              align="left"
              onPick={(engine, model) => pickAgentChoice(chat, engine, model)}
            />
            <DesignThinkingMenu
              levels={choice.levels}
              current={choice.thinking}
              disabled={isDisabled}
              placement="down"
              onPick={(level) => pickAgentChoice(chat, choice.engine.id, choice.model.id, level)}
            />
          </>
        ) : (
          <p role="status" className="flex h-control items-center gap-2 px-2 text-ink-secondary">
            {engines ? (
              "No engine is available in Orvane Code yet."
            ) : (
              <>
                <Spinner />
                Loading models…
              </>
            )}
          </p>
        )}
      </div>
    </section>
  );
}
