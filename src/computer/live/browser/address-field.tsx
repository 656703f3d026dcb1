import { Globe, Search } from "lucide-react";
import { type FormEvent, type KeyboardEvent, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { TypedText } from "../parts/typed-text";
import type { Navigation } from "./use-navigation";

const FIELD = "h-7.5 w-full rounded-md bg-ink/7 px-3";

interface AddressFieldProps {
  readonly navigation: Navigation;
  readonly text: string;
  /** The initial text of the input. */
  readonly editedText: string;
  readonly isSearch: boolean;
  readonly isTyping: boolean;
}

/** A button that shows the address, until a click turns it into an input. */
export function AddressField({ navigation, text, editedText, isSearch, isTyping }: AddressFieldProps) {
  const [draft, setDraft] = useState<string>();
  const button = useRef<HTMLButtonElement>(null);

  function stopEditing() {
    setDraft(undefined);
    navigation.clearError();
  }
  function returnToButton() {
    flushSync(stopEditing);
    button.current?.focus();
  }
  async function submit(event: FormEvent) {
    event.preventDefault();
    if (!navigation.isBusy && (await navigation.navigateAddress(draft ?? ""))) returnToButton();
  }
  function cancelOnEscape(event: KeyboardEvent) {
    if (event.key !== "Escape") return;
    event.preventDefault();
    returnToButton();
  }

  return (
    <form className="relative mx-auto min-w-0 max-w-130 flex-1" onSubmit={submit}>
      {draft === undefined ? (
        <button
          ref={button}
          type="button"
          data-address
          aria-label="Address"
          title={text}
          className={`${FIELD} flex items-center justify-center gap-1.5`}
          onClick={() => setDraft(editedText)}
        >
          {isSearch ? <Search className="size-3.5" /> : <Globe className="size-3.5" />}
          {text || isSearch ? (
            <TypedText key={text} text={text} live={isTyping} className="truncate" />
          ) : (
            <span className="truncate text-ink-secondary">Enter a page, like localhost:3000</span>
          )}
        </button>
      ) : (
        <input
          ref={selectText}
          aria-label="Address"
          placeholder="localhost:3000"
          spellCheck={false}
          className={`${FIELD} outline-offset-0`}
          value={draft}
          onChange={({ target }) => {
            setDraft(target.value);
            navigation.clearError();
          }}
          onKeyDown={cancelOnEscape}
          onBlur={() => !navigation.isBusy && stopEditing()}
        />
      )}
      {navigation.error && (
        <p role="alert" className="absolute top-full left-0 mt-1.5 rounded-sm bg-ink px-2.5 py-1 text-sm text-white">
          {navigation.error}
        </p>
      )}
    </form>
  );
}

function selectText(input: HTMLInputElement | null): void {
  input?.focus();
  input?.select();
}
