import { expect, test } from "vitest";
import { redactSecrets } from "./redact-secrets";

/** Built here, so that no file contains anything that looks like a real secret. */
const tokenOfLength = (length: number) => "aB3dE5gH7j".repeat(10).slice(0, length);
const redactionMarker = (length: number) => `«redacted ${length} chars»`;

test.each([
  ["sk-", 40],
  [["sk", "ant", ""].join("-"), 40],
  ["vyd_", 43],
  ["xai-", 20],
  ["gsk_", 40],
  ["hf_", 30],
  ["ghp_", 20],
  [["github", "pat", ""].join("_"), 30],
  ["xoxb-", 24],
  ["AIza", 30],
  ["npm_", 20],
])("masks a token that begins with %s, wherever it is", (prefix, length) => {
  const token = prefix + tokenOfLength(length);
  expect(redactSecrets(`use ${token}, now`)).toBe(`use ${redactionMarker(token.length)}, now`);
  expect(redactSecrets(`"first line\\n${token}"`)).toBe(`"first line\\n${redactionMarker(token.length)}"`);
});

test("masks keys of AWS, web tokens and the body of a private key", () => {
  const awsKey = `AK${"IA"}${"Q7".repeat(8)}`;
  const webToken = [`ey${"J"}${tokenOfLength(20)}`, tokenOfLength(30), tokenOfLength(12)].join(".");
  const [begin, end] = ["BEGIN", "END"].map((boundary) => `-----${boundary} RSA PRIVATE KEY-----`);
  const text = `${awsKey} ${webToken}\n${begin}\n${tokenOfLength(64)}\n${end}\ndone`;
  const masked = `${redactionMarker(20)} ${redactionMarker(webToken.length)}\n${begin}\n${redactionMarker(64)}\n${end}\ndone`;
  expect(redactSecrets(text)).toBe(masked);
});

const VALUE = tokenOfLength(12);
test.each([
  ["authorization: Bearer VALUE", "authorization: Bearer MARKER"],
  ["DB_PASSWORD=VALUE", "DB_PASSWORD=MARKER"],
  ["PGPASSWORD=VALUE psql", "PGPASSWORD=MARKER psql"],
  [`{"api_key": "VALUE"}`, `{"api_key": "MARKER"}`],
  ["export STRIPE_KEY='VALUE'", "export STRIPE_KEY='MARKER'"],
  ["login --password VALUE --token=VALUE", "login --password MARKER --token=MARKER"],
  ["postgres://ann:VALUE@db.example/shop", "postgres://ann:MARKER@db.example/shop"],
])("masks only the value in %s", (text, masked) => {
  const once = redactSecrets(text.replaceAll("VALUE", VALUE));
  expect(once).toBe(masked.replaceAll("MARKER", redactionMarker(VALUE.length)));
  expect(redactSecrets(once)).toBe(once);
});

test.each([
  "token=a", // shorter than any secret
  "task-0123456789abcdef0123", // contains the start of a key, but within a word
  "open http://localhost:8080/a@b and mail ann@example.com",
  "tokens: 12, password: none",
  "run --token --verbose",
])("leaves %s as it is", (text) => expect(redactSecrets(text)).toBe(text));

test("masks a value in the line after its name, wherever a long text is cut into parts", () => {
  const pair = (value: string) => `password:\n${value}\n`;
  expect(redactSecrets(pair(VALUE).repeat(5000))).toBe(pair(redactionMarker(VALUE.length)).repeat(5000));
});
