// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { suppressBrowserUi } from "./suppress-browser-ui";

test.each([{ stops: true }, { stops: false }])(
  "Ctrl+S in a field does not open the browser's 'Save as' (the field stops the event: $stops)",
  ({ stops }) => {
    suppressBrowserUi({ isMac: false });
    const field = document.body.appendChild(document.createElement("input"));
    const onKeyDown = vi.fn((event: KeyboardEvent) => {
      expect(event.defaultPrevented).toBe(false);
      if (stops) event.stopPropagation();
    });
    field.addEventListener("keydown", onKeyDown);
    const press = (letter: string) => {
      const event = new KeyboardEvent("keydown", {
        ...{ key: letter.toLowerCase(), keyCode: letter.charCodeAt(0), ctrlKey: true },
        ...{ bubbles: true, cancelable: true },
      });
      field.dispatchEvent(event);
      return event.defaultPrevented;
    };
    expect([press("S"), press("C")]).toEqual([true, false]);
    expect(onKeyDown).toHaveBeenCalledTimes(2);
  },
);
