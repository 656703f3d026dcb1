import { lazy, Suspense, useEffect, useEffectEvent, useState } from "react";
import { CONFETTI_WINDOW_MS, endsWithConfetti } from "@/lib/conversation/confetti";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import type { ChatMessage } from "@/lib/records/message";

const ConfettiBurst = lazy(async () => ({ default: (await import("./confetti-burst")).ConfettiBurst }));

const BADGE_MS = 4000;

/** Ids of the replies already celebrated since the page loaded. */
const celebrated = new Set<string>();

/** Plays confetti when a reply that ends with the confetti marker has just arrived. */
export function Celebration({ last }: { readonly last: ChatMessage | undefined }) {
  const [playing, setPlaying] = useState<"burst" | "badge">();
  const isMarked = last?.role === "bot" && last.kind === "text" && endsWithConfetti(last.text);
  const markedId = isMarked ? last.id : undefined;
  /**
   * The last message that was rendered without the confetti marker. If the marker appears later, the message is being
   * streamed now, whatever its timestamp.
   */
  const [unmarkedId, setUnmarkedId] = useState<string>();
  if (last && !isMarked && last.id !== unmarkedId) setUnmarkedId(last.id);

  const celebrate = useEffectEvent(() => {
    if (!last || celebrated.has(last.id)) return;
    celebrated.add(last.id);
    const isNews = unmarkedId === last.id || Date.now() - last.at < CONFETTI_WINDOW_MS;
    if (isNews) setPlaying(prefersReducedMotion() ? "badge" : "burst");
  });
  useEffect(() => {
    if (markedId !== undefined) celebrate();
  }, [markedId]);
  useEffect(() => {
    if (playing !== "badge") return undefined;
    const timer = setTimeout(() => setPlaying(undefined), BADGE_MS);
    return () => clearTimeout(timer);
  }, [playing]);

  if (playing === "burst") {
    return (
      <Suspense>
        <ConfettiBurst onDone={() => setPlaying(undefined)} />
      </Suspense>
    );
  }
  return (
    playing && (
      <p role="status" className="absolute top-4 right-4 z-10 rounded-lg bg-card px-3 py-2 text-2xl shadow-md">
        🎉
      </p>
    )
  );
}
