/** Starts the Chromium that the program uses, says "painted" once an empty page is, and ends it. */
import { spawn } from "node:child_process";
import { findChromium } from "../findChromium.mjs";

const [, , profileFolder] = process.argv;
const sandbox = process.getuid?.() === 0 ? ["--no-sandbox"] : [];
const browser = spawn(
  findChromium(),
  [
    `--user-data-dir=${profileFolder}`,
    ...["--headless=new", "--no-first-run", "--disable-background-networking"],
    // As in the program, which has no address bar: without a screen its lists would cost 90 ms.
    "--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup",
    ...sandbox,
    "--remote-debugging-pipe",
    "data:text/html,<body>",
  ],
  { stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"] },
);
const [, , , commands, answers] = browser.stdio;

// Asked to end, it waits for the browser, which still writes its profile.
process.on("SIGTERM", () => {});

/** Messages are JSON texts, each closed by a zero byte. */
let text = "";
answers.on("data", (piece) => {
  const messages = (text + piece).split("\0");
  text = messages.pop();
  for (const message of messages) hear(JSON.parse(message));
});
const send = (message) => commands.write(`${JSON.stringify(message)}\0`);

let page;
function hear({ id, method, params, result }) {
  if (method === "Target.attachedToTarget" && params.targetInfo.type === "page") {
    page = params.sessionId;
    lookForPaint();
  } else if (id === 2 && result?.result?.value) {
    process.stdout.write("painted\n");
    send({ id: 3, method: "Browser.close" });
  } else if (id === 2) lookForPaint();
}

function lookForPaint() {
  const expression = `new Promise((painted) =>
    requestAnimationFrame(() => requestAnimationFrame(() => painted(true))))`;
  const params = { expression, awaitPromise: true, returnByValue: true };
  send({ id: 2, sessionId: page, method: "Runtime.evaluate", params });
}

send({
  id: 1,
  method: "Target.setAutoAttach",
  params: { autoAttach: true, waitForDebuggerOnStart: false, flatten: true },
});
