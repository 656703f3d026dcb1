import { lazy, Suspense, useEffect, useState } from "react";
import type { Bot } from "@/lib/records/bot";
import { onLiveCallRequest } from "./request-live-call";

const LiveCallScreen = lazy(() =>
  import("./screen/live-call-screen").then((module) => ({ default: module.LiveCallScreen })),
);

/** Opens a call with the bot when one is asked for. Key it by bot: another bot's chat ends the call. */
export function LiveCallHost({ bot }: { readonly bot: Bot }) {
  const [raise, setRaise] = useState(0);
  const [isOpen, setOpen] = useState(false);
  const { id: botId } = bot;
  useEffect(
    () =>
      onLiveCallRequest((requestedId) => {
        if (requestedId !== botId) return;
        setOpen(true);
        setRaise((count) => count + 1);
      }),
    [botId],
  );
  return (
    isOpen && (
      <Suspense>
        <LiveCallScreen bot={bot} raise={raise} onClose={() => setOpen(false)} />
      </Suspense>
    )
  );
}
