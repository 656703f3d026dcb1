import axe from "axe-core";
import type { Frame, Page } from "playwright-core";
import { expect } from "vitest";

declare global {
  interface Window {
    axe?: typeof axe;
  }
}

/** WCAG 2.2 A and AA. axe tags each rule only with the version that introduced it. */
const WCAG_TAGS = ["wcag2a", "wcag2aa", "wcag21a", "wcag21aa", "wcag22aa"];

/** One rule waived for one kind of element, where the product's fixed wording or behaviour conflicts with the rule. */
interface Exception {
  readonly rule: string;
  readonly selector: string;
  readonly reason: string;
}

const EXCEPTIONS: readonly Exception[] = [
  {
    rule: "scrollable-region-focusable",
    selector: "pre",
    reason: "Chromium makes a code block focusable while it can scroll. A tabindex would make every one a tab stop.",
  },
  {
    rule: "target-size",
    selector: "[data-portal-screen] *",
    reason: "The live desktop is a scaled picture of a computer, with fixed sizes and overlapping windows.",
  },
  {
    rule: "label-content-name-mismatch",
    selector: "[data-portal-screen] button[data-address]",
    reason: 'The fixed label is "Address"; the visible text is the address.',
  },
  {
    rule: "label-content-name-mismatch",
    selector: "button[data-dropdown-field]",
    reason: "Like a select, a design field is named by its fixed label; the value that it shows is its description.",
  },
  {
    rule: "label-content-name-mismatch",
    selector: "[data-team-canvas] button:is([data-default-model], [data-zoom])",
    reason: "The fixed label says what the button changes; the value that it shows is its description.",
  },
  {
    rule: "label-content-name-mismatch",
    selector: "button[data-hand-off]",
    reason: 'Both the label and the visible "View on web" are fixed texts.',
  },
  {
    rule: "scrollable-region-focusable",
    selector: "figure > pre",
    reason:
      "The browser makes a code block focusable only while its lines are too long. A tabindex would do so always.",
  },
  {
    rule: "aria-required-children",
    selector: '[role="menu"]:has(> [role="alert"])',
    reason: "The share menu stays open and reports a failed request in place.",
  },
  {
    rule: "label-content-name-mismatch",
    selector: '[data-testid="tool-activity"] > summary',
    reason: 'The fixed label is "{name} · {status} · Tool details"; the row also shows the argument of the call.',
  },
  {
    rule: "label-content-name-mismatch",
    selector: 'button[aria-label="Download snippet as file"]',
    reason: 'Both this label and the visible "Save" are fixed texts.',
  },
  {
    rule: "label-content-name-mismatch",
    selector: 'button[aria-label="Hear this voice"]',
    reason: 'Both this label and the visible "Try" are fixed texts.',
  },
  {
    rule: "label-content-name-mismatch",
    selector: "button[data-load-video]",
    reason: 'The fixed label is "Preview {name}"; the visible text is the loading state and a hint.',
  },
  {
    rule: "label-content-name-mismatch",
    selector: "button[data-mcp-toggle]",
    reason: 'The fixed label is "Turn {name} on"; the visible text is "Turn on".',
  },
  {
    rule: "label-content-name-mismatch",
    selector: 'button[aria-label="Export diagnostics to a text file"]',
    reason: "Both this label and the shorter visible text are fixed texts.",
  },
];

/**
 * Fails the test if the page, as it is now, violates WCAG 2.2 A or AA. Wait for the screen under test first. The
 * content of iframes is not checked: bots write it.
 */
export async function expectAccessible(page: Page | Frame): Promise<void> {
  if (!(await page.evaluate(() => window.axe !== undefined))) await page.evaluate(axe.source);
  const violations = await page.evaluate(findViolations, { tags: WCAG_TAGS, exceptions: EXCEPTIONS });
  expect.soft(violations, `Accessibility violations:\n${violations.join("\n\n")}\n`).toHaveLength(0);
}

/** Runs in the page. */
async function findViolations(options: { tags: string[]; exceptions: readonly Exception[] }): Promise<string[]> {
  const { axe } = window;
  if (!axe) throw new Error("axe-core is not loaded in the page");
  const { violations } = await withoutMotion(() =>
    axe.run(document, {
      runOnly: options.tags,
      // axe marks this level A rule (label in name) as experimental and skips it by default.
      rules: { "label-content-name-mismatch": { enabled: true } },
      resultTypes: ["violations"],
      elementRef: true,
      iframes: false,
    }),
  );
  return violations.flatMap(({ id, nodes }) =>
    nodes
      .filter(
        ({ element }) => !options.exceptions.some(({ rule, selector }) => rule === id && element?.matches(selector)),
      )
      .map(({ html, failureSummary }) => `${id}: ${html}\n${failureSummary}`),
  );

  /**
   * Runs a check while no transition or finite animation is in progress, because text in the middle of a fade would
   * fail the contrast rule.
   */
  async function withoutMotion<Result>(check: () => Promise<Result>): Promise<Result> {
    // Finishing a transition can start another one on an element that inherits the value, unless none takes time.
    const instantTransitions = new CSSStyleSheet();
    instantTransitions.replaceSync(
      "*, ::before, ::after { transition-duration: 0s !important; transition-delay: 0s !important }",
    );
    document.adoptedStyleSheets.push(instantTransitions);
    for (const animation of document.getAnimations()) {
      const willEnd = Number.isFinite(animation.effect?.getComputedTiming().endTime);
      if (willEnd && animation.playState === "running") animation.finish();
    }
    try {
      return await check();
    } finally {
      document.adoptedStyleSheets = document.adoptedStyleSheets.filter((sheet) => sheet !== instantTransitions);
    }
  }
}
