import { ChevronLeft, ChevronRight } from "lucide-react";
import { type KeyboardEvent, useRef, useState } from "react";
import { IconButton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { OfficeNotice } from "./office-notice";
import type { PreviewSlide } from "./read-slides";
import { SlideView } from "./slide-view";

/** The number of slides that each key moves by. */
const KEY_STEPS: Readonly<Record<string, number>> = {
  ArrowRight: 1,
  ArrowDown: 1,
  PageDown: 1,
  " ": 1,
  ArrowLeft: -1,
  ArrowUp: -1,
  PageUp: -1,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

export function DeckPreview({ slides }: { readonly slides: readonly PreviewSlide[] }) {
  const deck = useRef<HTMLElement>(null);
  const [position, setPosition] = useState({ slides, index: 0 });
  const index = position.slides === slides ? position.index : 0;
  const slide = slides[index];
  if (!slide) return <OfficeNotice text="This deck has no slides." />;
  const last = slides.length - 1;

  function showSlide(wanted: number) {
    setPosition({ slides, index: Math.min(last, Math.max(0, wanted)) });
    // Focus the deck after an arrow button was clicked, too: the button unmounts at the end of the deck and would lose
    // focus.
    deck.current?.focus({ preventScroll: true });
  }

  function onKeyDown(event: KeyboardEvent) {
    const step = KEY_STEPS[event.key];
    const pressesButton = event.key === " " && event.target !== deck.current;
    if (step === undefined || pressesButton) return;
    event.preventDefault();
    showSlide(index + step);
  }

  return (
    <section
      ref={deck}
      aria-label={`Slide ${index + 1} of ${slides.length}`}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the deck is paged by keyboard
      tabIndex={0}
      onKeyDown={onKeyDown}
      className="flex size-full flex-col bg-inset -outline-offset-2"
    >
      <div className={classNames("flex min-h-0 flex-1 items-center gap-1 py-3", last > 0 ? "px-1" : "px-3")}>
        {last > 0 && (
          <IconButton
            label="Previous slide"
            icon={<ChevronLeft />}
            disabled={index === 0}
            onClick={() => showSlide(index - 1)}
            className="disabled:invisible"
          />
        )}
        <div className="grid h-full flex-1 place-items-center [container-type:size]">
          <div
            key={index}
            className="w-[min(100cqw,100cqh*16/9)] starting:translate-y-2 starting:opacity-0 transition duration-(--duration-fold)"
          >
            <SlideView slide={slide} index={index} />
          </div>
        </div>
        {last > 0 && (
          <IconButton
            label="Next slide"
            icon={<ChevronRight />}
            disabled={index === last}
            onClick={() => showSlide(index + 1)}
            className="disabled:invisible"
          />
        )}
      </div>
      {last > 0 && <Thumbnails slides={slides} current={index} onChoose={showSlide} />}
    </section>
  );
}

interface ThumbnailsProps {
  readonly slides: readonly PreviewSlide[];
  readonly current: number;
  readonly onChoose: (index: number) => void;
}

function Thumbnails({ slides, current, onChoose }: ThumbnailsProps) {
  return (
    <div className="flex flex-none scroll-px-3 gap-2 overflow-x-auto border-t p-3">
      {slides.map((slide, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: slides are identified by position
        <div key={index} className="relative w-28 flex-none">
          <div aria-hidden="true" className={classNames("transition-opacity", index !== current && "opacity-60")}>
            <SlideView slide={slide} index={index} />
          </div>
          <button
            ref={index === current ? scrollIntoView : undefined}
            type="button"
            aria-label={`Slide ${index + 1}`}
            aria-current={index === current}
            tabIndex={index === current ? 0 : -1}
            onClick={() => onChoose(index)}
            className="absolute inset-0 rounded-xs ring-accent hover:ring-1 aria-[current=true]:ring-2"
          />
        </div>
      ))}
    </div>
  );
}

function scrollIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: "nearest", inline: "nearest" });
}
