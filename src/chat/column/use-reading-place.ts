import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { answerColumnKeys } from "./column-keys";
import { createNearness, type Nearness } from "./nearness";
import { keepReadingPlace, type PlaceFacts, type ReadingPlace } from "./reading-place";

export interface KeptPlace extends PlaceFacts {
  /** For the element that scrolls, and the one inside it. */
  readonly column: RefObject<HTMLDivElement | null>;
  readonly content: RefObject<HTMLDivElement | null>;
  /** There while the column is. */
  readonly place: RefObject<ReadingPlace | null>;
  /** For the stretches inside. */
  readonly nearness: Nearness;
}

/** Keeps the reader's place in a column for as long as the component is shown. */
export function useReadingPlace(): KeptPlace {
  const column = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const place = useRef<ReadingPlace>(null);
  const [facts, setFacts] = useState<PlaceFacts>({ isFollowing: true, isFar: false });
  const [nearness] = useState(createNearness);
  useLayoutEffect(() => {
    if (!column.current || !content.current) return undefined;
    const kept = keepReadingPlace(column.current, content.current, setFacts);
    const stopNearness = nearness.start(column.current, content.current); // after the place is right
    const stopKeys = answerColumnKeys(column.current);
    place.current = kept;
    return () => {
      place.current = null;
      kept.end();
      stopNearness();
      stopKeys();
    };
  }, [nearness]);
  return { ...facts, column, content, place, nearness };
}
