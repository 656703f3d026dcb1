/**
 * Semantic colours. accent: new or selected; warning: waiting for the user; danger: failed or irreversible; success:
 * done.
 */
export type Tone = "accent" | "warning" | "danger" | "success";
