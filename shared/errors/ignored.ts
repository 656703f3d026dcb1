/**
 * Returns a handler for a rejection that needs no reaction. The argument documents why: `markRead().catch(ignored("the
 * next view marks it again"))`. The promise then resolves to the second argument.
 */
export function ignored(reason: string): () => undefined;
export function ignored<Value>(reason: string, value: Value): () => Value;
export function ignored(_reason: string, value?: unknown): () => unknown {
  return () => value;
}
