/** Handles the phone's back button before navigation does. Handlers form a stack. */
type BackHandler = () => void;

const handlers: BackHandler[] = [];
const listeners = new Set<() => void>();

/** Adds a handler on top of the stack. Returns a function that removes it. */
export function pushBackHandler(handler: BackHandler): () => void {
  handlers.push(handler);
  emitChange();
  return () => {
    const index = handlers.lastIndexOf(handler);
    if (index < 0) return;
    handlers.splice(index, 1);
    emitChange();
  };
}

/** Runs the topmost handler. Returns false if there is none, leaving the press to the app's navigation. */
export function runBackHandler(): boolean {
  const handler = handlers.at(-1);
  handler?.();
  return handler !== undefined;
}

/** The number of back presses that the handlers would consume: one per open overlay. */
export function backHandlerCount(): number {
  return handlers.length;
}

/** Calls the listener whenever a handler is added or removed. Returns the function that stops it. */
export function subscribeToBackHandlers(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function emitChange(): void {
  for (const listener of listeners) listener();
}
