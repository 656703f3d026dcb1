import { useEffect, useEffectEvent, useState } from "react";
import { CONFETTI_WINDOW_MS, endsWithConfetti } from "@/lib/conversation/confetti";
import { prefersReducedMotion } from "@/lib/motion/reduced-motion";
import type { ChatMessage } from "@/lib/records/message";
import { ConfettiBurst } from "./confetti-burst";

const BADGE_MS = 4000;

/** Replies that have had their confetti in this page. */
const celebrated = new Set<string>();

/** Celebrates a reply that its bot found worth it, when it has just come. */
export function Celebration({ last }: { readonly last: ChatMessage | undefined }) {
  const [playing, setPlaying] = useState<"burst" | "badge">();
  const isMarked = last?.role === "bot" && last.kind === "text" && endsWithConfetti(last.text);
  const markedId = isMarked ? last.id : undefined;
  /** The reply was here before it was marked: it is being watched. */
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

  if (playing === "burst") return <ConfettiBurst onDone={() => setPlaying(undefined)} />;
  return (
    playing && (
      <p role="status" className="absolute top-4 right-4 z-10 rounded-lg bg-card px-3 py-2 text-2xl shadow-md">
        🎉
      </p>
    )
  );
}
