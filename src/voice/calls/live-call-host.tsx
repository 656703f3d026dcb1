import { Suspense, useEffect, useEffectEvent, useState } from "react";
import { lazy } from "@/lib/language/use-language";
import { pushBackHandler } from "@/lib/overlays/back-handlers";
import { useAppStore } from "@/store";
import { onLiveCallRequest } from "./request-live-call";

const LiveCallScreen = lazy(() =>
  import("./screen/live-call-screen").then((module) => ({ default: module.LiveCallScreen })),
);

interface OpenCall {
  readonly botId: string;
  /** Distinguishes calls with the same bot. */
  readonly number: number;
  /** Increases with each request for a call that is open already. */
  readonly repeatedRequests: number;
}

/**
 * Renders the window's only open call. It is mounted outside the chats, because a call that was minimized on the phone
 * continues while the user looks at something else. A call with another bot ends it.
 */
export function LiveCallHost() {
  const [open, setOpen] = useState<OpenCall>();
  const bot = useAppStore(({ bots }) => bots.find(({ id }) => id === open?.botId));
  useEffect(() => {
    let count = 0;
    return onLiveCallRequest((botId) => {
      const number = ++count;
      setOpen((last) =>
        last?.botId === botId
          ? { ...last, repeatedRequests: last.repeatedRequests + 1 }
          : { botId, number, repeatedRequests: 0 },
      );
    });
  }, []);
  if (!open || !bot) return null;

  const { number, repeatedRequests } = open;
  const close = () => setOpen((last) => (last?.number === number ? undefined : last));
  return (
    <Suspense fallback={<LoadingCall onCancel={close} />}>
      <LiveCallScreen key={number} bot={bot} repeatedRequests={repeatedRequests} onClose={close} />
    </Suspense>
  );
}

/**
 * Shown while the call screen loads. The back button must cancel the call instead of leaving the chat, or else the call
 * would still open, with the microphone on.
 */
function LoadingCall({ onCancel }: { readonly onCancel: () => void }) {
  const cancel = useEffectEvent(onCancel);
  useEffect(() => pushBackHandler(() => cancel()), []);
  return null;
}
