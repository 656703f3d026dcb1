/** What the phone's back button does before it leaves the screen: the handler pushed last runs first. */
type BackHandler = () => void;

const handlers: BackHandler[] = [];

/** Puts a handler on top; the answer takes it off again. */
export function pushBackHandler(handler: BackHandler): () => void {
  handlers.push(handler);
  return () => {
    const index = handlers.lastIndexOf(handler);
    if (index >= 0) handlers.splice(index, 1);
  };
}

/** Runs the handler on top. False when there is none, and the press is free for the app's own navigation. */
export function runBackHandler(): boolean {
  const handler = handlers.at(-1);
  handler?.();
  return handler !== undefined;
}
