/**
 * Returns a handler for a rejection that nobody has to learn about. It takes the reason: `markRead().catch(ignored("the
 * next view marks it again"))`. The second argument is the value that the promise then resolves to.
 */
export function ignored(reason: string): () => undefined;
export function ignored<Value>(reason: string, value: Value): () => Value;
export function ignored(_reason: string, value?: unknown): () => unknown {
  return () => value;
}
