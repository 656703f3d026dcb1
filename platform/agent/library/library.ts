import { escapeHtml } from "@shared/values/escape-html";
import { webPage } from "../../web/page";
import type { OwnSite } from "../web";

const files = import.meta.glob<string>("./pages/*.md", { query: "?raw", import: "default", eager: true });

const HOST_NAME = "almanac.localhost";
const RESULTS = 5;

interface Page {
  readonly name: string;
  readonly language: "en" | "de";
  readonly title: string;
  readonly paragraphs: readonly string[];
}

interface SearchResult {
  readonly title: string;
  readonly url: string;
  readonly content: string;
}

const PAGES: readonly Page[] = Object.entries(files).map(([file, markdown]) => {
  const [, name = "", german] = /([\w-]+)(\.de)?\.md$/.exec(file) ?? [];
  const [title = "", ...paragraphs] = markdown.trim().split(/\n\s*\n/);
  return { name, language: german ? "de" : "en", title: title.replace(/^# /, ""), paragraphs };
});

/** The small collection of pages that stands in for the web. It is served under its own host name. */
export interface Library extends OwnSite {
  search(query: string): SearchResult[];
  /** Returns exactly `count` words from the pages in that language, with page titles in bold. */
  words(count: number, language: "en" | "de"): string;
}

export function openLibrary(platformAddress: string): Library {
  const site = `http://${HOST_NAME}:${new URL(platformAddress).port}`;
  return {
    hostName: HOST_NAME,
    search(query) {
      const words = significantWords(query);
      const found = PAGES.map((page) => ({ page, score: score(page, words) })).filter(({ score }) => score > 0);
      found.sort((one, other) => other.score - one.score);
      return found.slice(0, RESULTS).map(({ page }) => ({
        title: page.title,
        url: `${site}/${page.name}`,
        content:
          page.paragraphs.find((text) => words.some((word) => hasWordStartingWith(text, word))) ??
          page.paragraphs[0] ??
          "",
      }));
    },
    words: firstWords,
    respond(request) {
      const name = new URL(request.url).pathname.slice(1);
      const page = PAGES.find((other) => other.name === name);
      const headers = { "content-type": "text/html; charset=utf-8" };
      if (page) return new Response(webPage(page.title, article(page)), { headers });
      const links = PAGES.map((other) => `<li><a href="/${other.name}">${escapeHtml(other.title)}</a></li>`);
      const contents = webPage("Almanac", `<h1>Almanac</h1><ul>${links.join("")}</ul>`);
      return new Response(contents, { headers, status: name ? 404 : 200 });
    },
  };
}

function article({ title, paragraphs }: Page): string {
  return `<h1>${escapeHtml(title)}</h1>${paragraphs.map((text) => `<p>${escapeHtml(text)}</p>`).join("")}`;
}

function score({ title, paragraphs }: Page, words: readonly string[]): number {
  const scoreText = (text: string, worth: number) =>
    words.filter((word) => hasWordStartingWith(text, word)).length * worth;
  return scoreText(title, 5) + paragraphs.reduce((sum, text) => sum + scoreText(text, 1), 0);
}

function significantWords(text: string): string[] {
  const words = text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];
  return words.filter((word) => word.length > 2);
}

function hasWordStartingWith(text: string, word: string): boolean {
  return significantWords(text).some((other) => other.startsWith(word));
}

function firstWords(count: number, language: Page["language"]): string {
  const pages = PAGES.filter((page) => page.language === language);
  const taken: string[] = [];
  let left = count;
  const addWords = (text: string, mark = "") => {
    if (left === 0) return;
    const words = text.split(/\s+/).slice(0, left);
    left -= words.length;
    taken.push(`${mark}${words.join(" ")}${mark}`);
  };
  while (left > 0) {
    for (const { title, paragraphs } of pages) {
      addWords(title, "**");
      for (const text of paragraphs) addWords(text);
    }
  }
  return taken.join("\n\n");
}
