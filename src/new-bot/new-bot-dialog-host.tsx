import { Suspense, useDeferredValue } from "react";
import { lazy } from "@/lib/language/use-language";
import { useAppStore } from "@/store";

const NewAgentDialog = lazy(async () => ({ default: (await import("./new-agent-dialog")).NewAgentDialog }));

/** Loads and shows the new-bot dialog while it is open. `onCreated` runs once the new bot is selected. */
export function NewBotDialogHost({ onCreated }: { readonly onCreated: () => void }) {
  const isOpen = useAppStore(({ newBotOpen }) => newBotOpen);
  // A deferred render waits for the dialog's code. An urgent one would show the fallback for at least 300 ms.
  const isReady = useDeferredValue(isOpen);
  return <Suspense>{isOpen && isReady && <NewAgentDialog onCreated={onCreated} />}</Suspense>;
}
