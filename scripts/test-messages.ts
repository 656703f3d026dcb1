/**
 * Replaces the messages of the first screen in unit tests by all English messages: tests render screens directly,
 * without the `lazy` import that loads the others.
 */
export { EN_MESSAGES as START_MESSAGES } from "../src/i18n/en";
