/**
 * Semantic colours. accent: new or selected; warning: waiting for the user; danger: failed or irreversible; success:
 * done.
 */
export type Tone = "accent" | "warning" | "danger" | "success";

/** The text colour class of each tone. Use "secondary" for what needs no attention. */
export const TONE_TEXT: Readonly<Record<Tone | "secondary", string>> = {
  secondary: "text-ink-secondary",
  accent: "text-accent-text",
  warning: "text-warning",
  danger: "text-danger",
  success: "text-success",
};
