import type { BrowserInputEvent } from "./input-event";

export interface HeldInput {
  send(event: BrowserInputEvent): void;
  /** Releases every key and button that is down, the newest first. */
  release(): void;
}

/**
 * Forwards input events and tracks the pressed keys and buttons, so that all can be released when the picture stops
 * accepting input.
 */
export function trackHeldInput(send: (event: BrowserInputEvent) => void): HeldInput {
  const held = new Map<string, BrowserInputEvent>();
  return {
    send(event) {
      const name = nameOf(event);
      if (event.eventType === "keyDown" || event.eventType === "mousePressed") {
        held.delete(name); // Puts a repeated key last.
        held.set(name, event);
      } else if (event.eventType === "keyUp" || event.eventType === "mouseReleased") held.delete(name);
      else if (event.eventType === "mouseMoved") {
        for (const [key, press] of held)
          if (press.eventType === "mousePressed") held.set(key, { ...press, x: event.x, y: event.y });
      }
      send(event);
    },
    release() {
      const events = [...held.values()].reverse();
      held.clear();
      for (const event of events) {
        if (event.eventType === "mousePressed") send({ ...event, eventType: "mouseReleased", modifiers: 0 });
        if (event.eventType !== "keyDown") continue;
        const { text: _, ...key } = event;
        send({ ...key, eventType: "keyUp", modifiers: 0 });
      }
    },
  };
}

function nameOf(event: BrowserInputEvent): string {
  if (event.type === "input_mouse") return `mouse:${"button" in event ? event.button : ""}`;
  return event.eventType === "char" ? "" : `key:${event.code || event.key}`;
}
