/** Handles the phone's back button before navigation does. Handlers form a stack. */
type BackHandler = () => void;

const handlers: BackHandler[] = [];

/** Returns the function that removes the handler. */
export function pushBackHandler(handler: BackHandler): () => void {
  handlers.push(handler);
  return () => {
    const index = handlers.lastIndexOf(handler);
    if (index >= 0) handlers.splice(index, 1);
  };
}

/** Runs the topmost handler. Returns false if there is none, leaving the press to the app's navigation. */
export function runBackHandler(): boolean {
  const handler = handlers.at(-1);
  handler?.();
  return handler !== undefined;
}
