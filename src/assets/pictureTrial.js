// Draws a picture once, in a frame that holds nothing else. The page's content policy allows this
// text by its hash.
addEventListener("message", async ({ data }) => {
  const picture = new Image();
  picture.src = data;
  let isDrawn = true;
  try {
    await picture.decode();
    const context = document.createElement("canvas").getContext("2d");
    context.drawImage(picture, 0, 0, 300, 150);
    // Only now is anything drawn.
    context.getImageData(0, 0, 1, 1);
  } catch (error) {
    isDrawn = error.name === "SecurityError";
  }
  parent.postMessage(isDrawn, "*");
});
