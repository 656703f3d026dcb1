import { StoreBanners } from "@/chat";
import { translate } from "@/lib/language/translate";
import { useAppStore, useDispatch } from "@/store";
import { Button, Spinner } from "@/ui";
import { NEW_BOT } from "../new-bot-action";

/** Stands in while there is no conversation to show, and offers the way on. */
export function EmptyState() {
  const isReady = useAppStore(({ connected, hydrated }) => connected && hydrated);
  return (
    <main className="flex min-w-0 flex-1 flex-col">
      <StoreBanners />
      <div className="flex flex-1 flex-col items-center justify-center gap-4 p-6 text-center text-ink-secondary">
        {isReady ? <FirstBot /> : <Connecting />}
      </div>
    </main>
  );
}

/** The words come only where it takes longer than a moment. */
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
      <p>{translate("app.empty.noBots")}</p>
      <Button variant="accent" size="large" busy={isCreating} onClick={() => dispatch(NEW_BOT)}>
        {translate("sidebar.newBot")}
      </Button>
    </>
  );
}
