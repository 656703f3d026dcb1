const QUESTION =
  "Write the notes: a short summary, decisions made, and action items with who owns each. Then ask me if anything should go to anyone.";
const NOTHING = "(Nothing was transcribed — the microphone may not have picked anything up.)";

/**
 * Builds the request for a bot to write notes of a recorded meeting. `texts` are the transcribed parts in order; times
 * are in milliseconds.
 */
export function meetingNotesRequest(texts: readonly string[], startedAt: number, endedAt: number): string {
  const minutes = Math.max(1, Math.round((endedAt - startedAt) / 60_000));
  const transcript = texts
    .map((text) => text.trim())
    .filter(Boolean)
    .join("\n\n");
  return [
    `Here's the transcript of a ${minutes}-minute meeting I just recorded. ${QUESTION}`,
    "",
    "<transcript>",
    transcript || NOTHING,
    "</transcript>",
  ].join("\n");
}

/**
 * Extracts the transcript from a request for meeting notes: "" if no speech was recognised, undefined for any other
 * text.
 */
export function readMeetingTranscript(request: string): string | undefined {
  const [, transcript] = request.split(`${QUESTION}\n\n<transcript>\n`, 2);
  const end = transcript?.lastIndexOf("\n</transcript>") ?? -1;
  if (transcript === undefined || end < 0) return undefined;
  const text = transcript.slice(0, end);
  return text === NOTHING ? "" : text;
}
