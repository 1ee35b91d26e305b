/**
 * Shows hover, press and keyboard focus without a pointer: every rule for such a state gets a
 * twin for elements that carry the state's name in `data-forced`.
 */

const states = [":hover", ":active", ":focus-visible", ":focus-within", ":focus"] as const;

export function forceStates(root: HTMLElement): void {
  for (const holder of root.querySelectorAll<HTMLElement>("[data-state]")) {
    for (const element of holder.querySelectorAll("*")) {
      element.setAttribute("data-forced", holder.dataset.state ?? "");
    }
  }
  const twins = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules].flatMap(twinOf));
  const style = document.createElement("style");
  style.textContent = twins.join("\n");
  document.head.append(style);
}

function twinOf(rule: CSSRule): string[] {
  if (!(rule instanceof CSSStyleRule)) return [];
  if (!states.some((state) => rule.selectorText.includes(state))) return [];
  const selector = rule.selectorText
    .replaceAll(":hover", "[data-forced~='hover']")
    .replaceAll(":active", "[data-forced~='active']")
    .replaceAll(/:focus(-visible|-within)?/g, "[data-forced~='focus']");
  // A bare ring is for what can have the focus, not for the icons inside it.
  const target = selector.startsWith("[data-forced~='focus']")
    ? `:where(button, input, select, textarea, [tabindex]):where(:not([tabindex='-1']))${selector}`
    : selector;
  return [`${target} { ${rule.style.cssText} }`];
}
