import type { KeyboardEvent } from "react";

/** Makes an element with controls of its own inside act as a button. */
export function rowButton(press: () => void) {
  return {
    role: "button",
    tabIndex: 0,
    onClick: press,
    onKeyDown(event: KeyboardEvent) {
      if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
      event.preventDefault();
      press();
    },
  } as const;
}
