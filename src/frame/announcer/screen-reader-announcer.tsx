import { useEffect, useRef, useState } from "react";
import { useAppStore } from "@/store";
import { announcementsOf, type SeenBots } from "./announcements";

/** Tells a screen reader when a bot asks, waits or has replied. */
export function ScreenReaderAnnouncer() {
  const bots = useAppStore((state) => state.bots);
  const seen = useRef<SeenBots>(new Map());
  const [said, setSaid] = useState({ text: "", number: 0 });
  useEffect(() => {
    const news = announcementsOf(bots, seen.current);
    seen.current = news.seen;
    if (news.lines.length > 0) setSaid(({ number }) => ({ text: news.lines.join(" "), number: number + 1 }));
  }, [bots]);
  return (
    <div role="status" aria-live="polite" aria-atomic="true" className="sr-only">
      {/* A new element, so that the same words are spoken again. */}
      <span key={said.number}>{said.text}</span>
    </div>
  );
}
