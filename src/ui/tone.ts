/** What a mark says without words: new or chosen, waits for the person, failed or final, done. */
export type Tone = "accent" | "warning" | "danger" | "success";
