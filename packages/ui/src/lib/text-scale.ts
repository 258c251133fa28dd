export const USUAL_REM_PX = 16;

/** How far the reader has enlarged the text: 1 as it comes, 2 at 200 %. */
export const textScale = () =>
  Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / USUAL_REM_PX;
