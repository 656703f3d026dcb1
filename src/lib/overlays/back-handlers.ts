import { Observable } from "@/lib/observable/observable";

/** Handles the phone's back button before navigation does. Handlers form a stack. */
type BackHandler = () => void;

const stack = new Observable<{ readonly handlers: readonly BackHandler[] }>({ handlers: [] });

/** Adds a handler on top of the stack. Returns a function that removes it. */
export function pushBackHandler(handler: BackHandler): () => void {
  stack.change({ handlers: [...stack.get().handlers, handler] });
  return () => {
    const { handlers } = stack.get();
    const index = handlers.lastIndexOf(handler);
    if (index >= 0) stack.change({ handlers: handlers.toSpliced(index, 1) });
  };
}

/** Runs the topmost handler. Returns false if there is none, leaving the press to the app's navigation. */
export function runBackHandler(): boolean {
  const handler = stack.get().handlers.at(-1);
  handler?.();
  return handler !== undefined;
}

/** The number of back presses that the handlers would consume: one per open overlay. */
export function backHandlerCount(): number {
  return stack.get().handlers.length;
}

/** Calls the listener whenever a handler is added or removed. Returns the function that stops it. */
export const subscribeToBackHandlers = stack.subscribe;
