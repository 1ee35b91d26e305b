// Readies drawings from outside for the window, in a frame that holds nothing else: one may take
// longer than anybody lives. The page's content policy allows this text by its hash.

addEventListener("message", async ({ data }) => {
  let drawing = "data:,";
  try {
    const settled = await settledDrawing(data);
    await draw(settled);
    drawing = settled;
  } catch {
    // A damaged picture shows nothing.
  }
  parent.postMessage(drawing, "*");
});

// What changes with time, or with the size at which it is drawn, could turn heavy after the trial.
// So it is taken out.
const changingElements =
  "animate, animateColor, animateMotion, animateTransform, discard, set, marquee, " +
  "audio, embed, iframe, link, object, script, source, video, " +
  "style[media]:not([media=all], [media=screen])";
const changingValues =
  /(?<![\w#.])[\d.]+(cq|[dls]?v)(b|h|i|max|min|w)\b|\b(calc|clamp|if|max|min)\(|\\/i;
const drawingAddress = /data:\s*image\/svg/i;
// Photos and fonts draw nothing by themselves, and their data spells any word by chance.
const plainData =
  /data:(image\/(?!svg)|font\/|application\/(x-)?font|application\/octet-stream)[\w.+=;-]*;base64,[\w+/=%\s]*/gi;
const isRefused = (text) =>
  changingValues.test(text.replace(plainData, "")) || drawingAddress.test(text);

async function settledDrawing(address) {
  const { documentElement: drawing } = await readDrawing(address);
  for (const element of drawing.querySelectorAll(changingElements)) element.remove();
  for (const element of [drawing, ...drawing.querySelectorAll("*")]) {
    if (element.localName === "style") element.textContent = settledRules(element.textContent);
    for (const { name, value } of [...element.attributes]) {
      // As the browser reads an address: without any of these
      const address = value.replace(/[\t\n\r]/g, "").trim();
      if (name === "style" && element.style) {
        settleStyle(element.style);
      } else if (address.search(drawingAddress) === 0) {
        element.setAttribute(name, await settledDrawing(address));
      } else if (name === "media" || isRefused(value) || isRefused(address)) {
        element.removeAttribute(name);
      }
    }
  }
  const text = new XMLSerializer().serializeToString(drawing);
  return `data:image/svg+xml,${encodeURIComponent(text)}`;
}

function readDrawing(address) {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.responseType = "document";
    request.onload = () => (request.response ? resolve(request.response) : reject());
    request.onerror = reject;
    request.open("GET", address);
    request.send();
  });
}

/** Rules for certain sizes and moments are none of the plain ones. */
function settledRules(text) {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(text);
  const plainRules = [...sheet.cssRules].filter(
    (rule) => rule instanceof CSSStyleRule || rule instanceof CSSFontFaceRule,
  );
  for (const rule of plainRules) {
    while (rule.cssRules?.length) rule.deleteRule(0);
    settleStyle(rule.style);
  }
  return plainRules.map((rule) => rule.cssText).join("\n");
}

function settleStyle(style) {
  for (const name of [...style]) {
    if (isRefused(style.getPropertyValue(name))) style.removeProperty(name);
  }
  // A short form can hide its values from its parts.
  if (isRefused(style.cssText)) style.cssText = "";
}

/** As large as windows show it. */
async function draw(address) {
  const picture = new Image();
  picture.src = address;
  await picture.decode();
  const canvas = Object.assign(document.createElement("canvas"), { width: 1500, height: 1000 });
  const context = canvas.getContext("2d");
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  // Only now is anything drawn.
  context.getImageData(0, 0, 1, 1);
}
