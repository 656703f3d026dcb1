/** Reads the start of a response's text, then closes the connection, because the response may be endless. */
export async function readStart({ body }: Response, maxLength: number): Promise<string> {
  const decoder = new TextDecoder();
  let text = "";
  for await (const piece of body ?? []) {
    text += decoder.decode(piece, { stream: true });
    if (text.length >= maxLength) break;
  }
  return text.slice(0, maxLength);
}
