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

async function settledDrawing(address) {
  const { documentElement: drawing } = await readDrawing(address);
  for (const element of drawing.querySelectorAll(changingElements)) element.remove();
  for (const element of [drawing, ...drawing.querySelectorAll("*")]) {
    if (element.localName === "style") element.textContent = settledRules(element.textContent);
    for (const { name, value } of [...element.attributes]) {
      if (name === "style" && element.style) settleStyle(element.style);
      else if (name === "media" || changingValues.test(value)) element.removeAttribute(name);
      else if (drawingAddress.test(value)) element.setAttribute(name, await settledDrawing(value));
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
  const isChanging = (text) => changingValues.test(text) || drawingAddress.test(text);
  for (const name of [...style]) {
    if (isChanging(style.getPropertyValue(name))) style.removeProperty(name);
  }
  // A short form can hide its values from its parts.
  if (isChanging(style.cssText)) style.cssText = "";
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
