/** Like `JSON.parse`, but with an error message for the user. */
export function parseJson(text: string, errorMessage: string): unknown {
  try {
    return JSON.parse(text);
  } catch (cause) {
    throw new Error(errorMessage, { cause });
  }
}
