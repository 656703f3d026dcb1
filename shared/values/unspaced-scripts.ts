/**
 * The scripts that have no spaces between words, with their punctuation and the long vowel sign "ー", for a character
 * class of a regular expression with the flag "u".
 */
export const UNSPACED_SCRIPTS = String.raw`\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}\u3000-\u303f\u30fb\u30fc\uff00-\uffef`;
