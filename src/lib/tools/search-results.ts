import { isRecord } from "@shared/values/is-record";
import type { ToolCall } from "@/lib/records/tool-call";
import { type JsonRecord, jsonRecordOf, textOrUndefined } from "./json-text";

export interface WebSearch {
  readonly query: string;
  /** The search engine's own answer to the query. */
  readonly answer?: string;
  readonly results: readonly SearchResult[];
}

interface SearchResult {
  readonly title: string;
  readonly url?: string;
  /** The host of the result's URL; empty if unknown. */
  readonly host: string;
  readonly snippet?: string;
}

/** Parses a web search's output, which is either JSON in one of several shapes or lines like "Title — host". */
export function parseSearchResults({ input, output = "", summary = "" }: ToolCall): WebSearch {
  const answered = jsonRecordOf(output);
  const query = textOrUndefined(jsonRecordOf(input)?.query) ?? textOrUndefined(answered?.query) ?? summary;
  if (!answered) return { query, results: output.split(/\n|\s·\s/).flatMap(resultFromLine) };

  const payload = isRecord(answered.data) ? answered.data : answered;
  const webPages = isRecord(payload.webPages) ? payload.webPages.value : undefined;
  const found = [payload.results, payload.organic, payload.items, webPages].find(Array.isArray) ?? [];
  const answer = textOrUndefined(payload.answer) ?? textOrUndefined(payload.summary);
  return { query, ...(answer && { answer }), results: found.filter(isRecord).flatMap(resultFromRecord) };
}

/** The URL's host without "www."; undefined if the URL is invalid. The scheme may be missing. */
export function hostOf(address: string): string | undefined {
  const whole = withScheme(address);
  return URL.canParse(whole) ? new URL(whole).hostname.replace(/^www\./, "") : undefined;
}

export function withScheme(address: string): string {
  return /^https?:\/\//i.test(address) ? address : `https://${address}`;
}

function resultFromRecord(record: JsonRecord): SearchResult[] {
  const url = textOrUndefined(record.url) ?? textOrUndefined(record.link) ?? textOrUndefined(record.href);
  const title = textOrUndefined(record.title) ?? textOrUndefined(record.name) ?? url;
  if (!title) return [];
  const snippet =
    textOrUndefined(record.content) ?? textOrUndefined(record.snippet) ?? textOrUndefined(record.description);
  return [{ title, host: url ? (hostOf(url) ?? url) : "", ...(url && { url }), ...(snippet && { snippet }) }];
}

const TITLE_AND_HOST = /^(.*?\S)\s+[—-]\s+((?:[a-z\d-]+\.)+[a-z]{2,})(?=[\s/]|$)/i;

function resultFromLine(text: string): SearchResult[] {
  const words = text.trim();
  if (!words || /^\d+ more$/.test(words)) return [];
  const [, title = words, host = ""] = TITLE_AND_HOST.exec(words) ?? [];
  return [{ title, host: host.replace(/^www\./i, "") }];
}
