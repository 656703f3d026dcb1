import { translate } from "@/lib/language/translate";
import { BotAvatar } from "@/mascot";
import { useAppStore, useDispatch } from "@/store";
import { Button, Spinner } from "@/ui";

const PLACEHOLDER_BOT = { name: "", color: "green" };

/** Shown in the main pane while there is no conversation. */
export function EmptyState() {
  return (
    <main className="flex min-w-0 flex-1 flex-col">
      <WithoutBots />
    </main>
  );
}

/** Explains the empty bot list: the app is still connecting, or there are no bots yet. */
function WithoutBots() {
  const isReady = useAppStore(({ connected, hydrated }) => connected && hydrated);
  return (
    <div className="flex flex-1 flex-col items-center justify-center gap-4 p-6 text-center text-ink-secondary">
      {isReady ? <FirstBot /> : <Connecting />}
    </div>
  );
}

/** The text fades in after a delay, so that it does not flash on a fast connection. */
function Connecting() {
  return (
    <>
      <Spinner />
      <p className="max-w-90 transition-opacity delay-1000 duration-fold starting:opacity-0">
        <span className="block text-ink">{translate("app.empty.connecting")}</span>
        {translate("app.empty.connectingHint")}
      </p>
    </>
  );
}

function FirstBot() {
  const isCreating = useAppStore((state) => state.botCreationPending);
  const dispatch = useDispatch();
  return (
    <>
      <BotAvatar bot={PLACEHOLDER_BOT} size={88} state="happy" calm label="" />
      <p className="max-w-70 text-balance text-ink text-lg">{translate("app.empty.noBots")}</p>
      <Button
        variant="accent"
        size="large"
        busy={isCreating}
        onClick={() => dispatch({ type: "toggleNewBot", open: true })}
      >
        {translate("sidebar.newBot")}
      </Button>
    </>
  );
}
