import { type KeyboardEvent, type ReactNode, useRef } from "react";
import { emptyComposerField } from "@/lib/drafts/focus-composer";
import { isImeComposing } from "@/lib/keyboard/composition";
import { hasPhoneKeyboard } from "@/lib/keyboard/send-key";
import { classNames } from "@/ui/class-names";
import { ModalLayer } from "@/ui/modal-layer";

export interface FinderPanelProps {
  readonly label: string;
  readonly placeholder: string;
  readonly typed: string;
  readonly onType: (text: string) => void;
  /** Called for each key press in the search field. Returns true if it has handled the key. */
  readonly onKey: (event: KeyboardEvent) => boolean;
  readonly onClose: () => void;
  /** The result options. `highlightedId` is the id of the one that Enter selects. */
  readonly children: ReactNode;
  /** Shown in place of the results when there are none. */
  readonly emptyText: ReactNode;
  readonly listId: string;
  readonly highlightedId: string | undefined;
  readonly listClassName?: string;
  readonly beside?: ReactNode;
  readonly below?: ReactNode;
  readonly footer?: ReactNode;
}

/**
 * Where focus goes on close: the empty composer, so that the user can type at once. Not on the phone, where it would
 * open the keyboard.
 */
const COMPOSER_FIELD_REF = {
  get current() {
    return hasPhoneKeyboard() ? null : emptyComposerField();
  },
};

/** A modal search field with live results. The field keeps focus, and its keys move through the results. */
export function FinderPanel(props: FinderPanelProps) {
  const { label, placeholder, typed, onType, onKey, listId, highlightedId } = props;
  const list = useRef<HTMLDivElement>(null);
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={label}
      onClose={props.onClose}
      returnFocusRef={COMPOSER_FIELD_REF}
      focus={(panel) => panel.querySelector("input")}
      onKeyDown={(event) => {
        if (!isImeComposing(event.nativeEvent) && onKey(event)) event.preventDefault();
      }}
      onMouseDown={(event) => {
        if (!(event.target instanceof HTMLInputElement)) event.preventDefault();
      }}
      backdropClassName="items-start justify-center px-4 pt-[12dvh] phone:pt-4"
      className="flex max-h-[min(74dvh,36rem)] w-full max-w-150 flex-col rounded-xl bg-card shadow-lg transition-[opacity,translate] duration-fold starting:-translate-y-2 starting:opacity-0"
    >
      <div className="flex-none border-b px-4 py-3.5">
        <div className="flex items-center gap-2.5">
          <input
            type="text"
            role="combobox"
            aria-expanded="true"
            aria-controls={listId}
            aria-activedescendant={highlightedId}
            aria-label={placeholder}
            placeholder={placeholder}
            autoComplete="off"
            spellCheck={false}
            value={typed}
            onChange={({ target }) => {
              onType(target.value);
              list.current?.scrollTo({ top: 0 });
            }}
            className="min-w-0 flex-1 bg-transparent text-lg outline-none"
          />
          {props.beside}
        </div>
        {props.below}
      </div>
      <div
        ref={list}
        id={listId}
        tabIndex={-1}
        role="listbox"
        aria-label={label}
        className={classNames(
          "min-h-0 flex-1 overflow-y-auto overscroll-contain p-1.5 empty:hidden",
          props.listClassName,
        )}
      >
        {props.children}
      </div>
      {!highlightedId && (
        <p role="status" className="wrap-anywhere box-content min-h-lh px-4 py-7.5 text-center text-ink-secondary">
          {props.emptyText}
        </p>
      )}
      {props.footer}
    </ModalLayer>
  );
}
