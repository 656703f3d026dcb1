import { type ComponentProps, memo, type RefObject, useLayoutEffect, useRef } from "react";
import type { MentionPeer } from "@/lib/references/mentions";
import { MentionText } from "@/threads";
import { classNames } from "@/ui/class-names";
import { fieldDirection, textDirection } from "./text-direction";

export interface MentionTextareaProps extends Omit<ComponentProps<"textarea">, "ref" | "value"> {
  readonly inputRef: RefObject<HTMLTextAreaElement | null>;
  /** The text in which to highlight mentions. It does not control the textarea's value. */
  readonly text: string;
  readonly peers: readonly MentionPeer[];
  readonly everyone?: boolean;
}

/**
 * Shared by the textarea and the highlight layer behind it, so that their lines align. Vertical spacing is a border
 * because padding would scroll away and reveal half a line; only a mention highlight may overlap it. Ligatures are off
 * because they make every key press re-shape the whole paragraph.
 */
const TEXT_LAYOUT_CLASSES =
  "[--room:calc((var(--spacing-button)-1lh)/2)] border-transparent border-t-(length:--room) px-2 text-lg leading-5 whitespace-pre-wrap wrap-break-word [font-variant-ligatures:none] [scrollbar-gutter:stable]";

/** A textarea that grows to a third of the window, but at least to six lines, and highlights @mentions. */
export function MentionTextarea({
  inputRef,
  text,
  peers,
  everyone,
  className,
  onScroll,
  ...fieldProps
}: MentionTextareaProps) {
  const mirror = useRef<HTMLDivElement>(null);
  const direction = textDirection(text);
  useLayoutEffect(() => {
    if (text) syncScroll(mirror.current, inputRef.current);
  }, [text, inputRef]);
  return (
    <div className={classNames("mention-editor relative grid", className)}>
      {text && (
        <div
          ref={mirror}
          aria-hidden="true"
          dir={fieldDirection(text)}
          className={classNames(
            TEXT_LAYOUT_CLASSES,
            "mention-editor-mirror pointer-events-none absolute inset-0 overflow-hidden pb-(--room) text-transparent forced-colors:hidden [&_.mention-highlight]:font-normal",
          )}
        >
          {text.split("\n").map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: lines have no identity other than their index
            <Line key={index} text={line} direction={direction} peers={peers} everyone={everyone} />
          ))}
        </div>
      )}
      <textarea
        ref={inputRef}
        rows={1}
        onScroll={(event) => {
          syncScroll(mirror.current, event.currentTarget);
          onScroll?.(event);
        }}
        className={classNames(
          TEXT_LAYOUT_CLASSES,
          "field-sizing-content relative max-h-[max(5lh+var(--spacing-button),100dvh/3)] min-w-0 resize-none border-b-(length:--room) bg-transparent outline-none disabled:text-ink-secondary",
          // While the user can type, a long placeholder is cut off, so that the box keeps its height. A disabled box
          // wraps it.
          !fieldProps.disabled &&
            "placeholder-shown:field-sizing-fixed placeholder-shown:truncate placeholder:truncate",
        )}
        {...fieldProps}
      />
    </div>
  );
}

interface LineProps {
  readonly text: string;
  readonly direction: string;
  readonly peers: readonly MentionPeer[];
  readonly everyone?: boolean;
}

/** Memoized so that typing re-renders only the changed line. */
const Line = memo(function Line({ text, direction, peers, everyone }: LineProps) {
  return (
    <div dir={direction} className="min-h-[1lh]">
      <MentionText text={text} peers={peers} everyone={everyone} />
    </div>
  );
});

function syncScroll(mirror: HTMLElement | null, field: HTMLElement | null): void {
  if (mirror && field) mirror.scrollTop = field.scrollTop;
}
