/** Replies that are hard to render while streaming. Used by tests, the benchmark and the gallery. */
export const SAMPLE_REPLIES = {
  English: `# The plan for **Tuesday**

It costs $5 and $10, or 3 * 4 = 12 with snake_case in \`code\`. See [the docs](https://example.com/a_b(c)), [the map][1], [plan \\[B\\] #2](https://example.com/b) and https://example.com.[^1]

1. First **bold *and italic* text**
   - nested \`item\`
   - [x] done
   - [ ] still open

   \`\`\`ts
   const quote = "\`";
   \`\`\`
2. Second, with $x^2 + y^2$ and \\(a_1\\)

| Item | Size | Price |
| :--- | :---: | ---: |
| **Tea** | 250 g | $2 |
| Cake \`x\` | one | $3.50 |

> A quote with _emphasis_
> over two lines

\\[
\\int_0^\\infty e^{-x^2}\\,dx = \\frac{\\sqrt{\\pi}}{2}
\\]

It was ~~the butler, in the library~~ somebody else. <b>This</b> is <script>alert("text")</script>, and [this](javascript:alert(1)) leads nowhere.

---

\`\`\`python
def power(base: float) -> float:
    """Not **bold** in here."""
    return base ** 2  # nor here
\`\`\`

Done.

[1]: https://example.com/map

[^1]: A note from below.`,
  Japanese: `これは**「重要」**です。価格は$5と$10です。詳細は[こちらの文書](https://example.com/文書)またはhttps://example.com/一覧。をご覧ください。

- **手順一**：\`npm start\`を実行
- 手順二~~（秘密）~~です

| 名前 | 値 |
|---|---|
| 甲 | 一 |

以上です。`,
  Arabic: `مرحبا **بالعالم** و \`code\` هنا.

- واحد
- اثنان و $x^2$

| الاسم | العدد |
|---|---|
| شاي | 2 |

English first, then عربي.`,
} as const;
