// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { suppressBrowserUi } from "./suppress-browser-ui";

test.each([{ stops: true }, { stops: false }])(
  "Ctrl+S saves no page, also in a field that stops its keys ($stops)",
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
