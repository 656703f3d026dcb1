import { useEffect, useRef, useState } from "react";
import { useAppStore } from "@/store";
import { announcementsOf, type BotSnapshots } from "./announcements";

/** Announces to screen readers when a bot requests approval, waits for the user or has replied. */
export function ScreenReaderAnnouncer() {
  const bots = useAppStore((state) => state.bots);
  const previous = useRef<BotSnapshots>(new Map());
  const [announcement, setAnnouncement] = useState({ text: "", number: 0 });
  useEffect(() => {
    const changes = announcementsOf(bots, previous.current);
    previous.current = changes.snapshots;
    if (changes.lines.length > 0)
      setAnnouncement(({ number }) => ({ text: changes.lines.join(" "), number: number + 1 }));
  }, [bots]);
  return (
    <div role="status" aria-live="polite" aria-atomic="true" className="sr-only">
      {/* A new key remounts the element, so that repeated text is announced again. */}
      <span key={announcement.number}>{announcement.text}</span>
    </div>
  );
}
