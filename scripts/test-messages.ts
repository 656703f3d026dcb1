/**
 * Replaces the texts of the first screen in unit tests. They render screens directly, without the `lazy` that loads the
 * other texts.
 */
export { EN_MESSAGES as START_MESSAGES } from "../src/i18n/en";
