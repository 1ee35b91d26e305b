// @vitest-environment happy-dom
import { act } from "react";
import { expect, test } from "vitest";
import { create } from "zustand";
import { mount } from "../../../../tests/fixtures/mount";
import { useStableSelector } from "./stableValue";

test("a component is drawn again only when what it selected holds something else", () => {
  const usePages = create(() => ({ pages: [{ name: "Hall", items: 0 }] }));
  const drawn: string[] = [];
  function Names() {
    const names = usePages(useStableSelector(({ pages }) => pages.map(({ name }) => name)));
    drawn.push(names.join());
    return null;
  }
  mount(<Names />);
  // The pages are a new array, but their names are again ["Hall"]. The selector hands back the
  // array it kept, so the store's hook sees no change and nothing is drawn.
  act(() => usePages.setState({ pages: [{ name: "Hall", items: 1 }] }));
  act(() => usePages.setState({ pages: [{ name: "Foyer", items: 1 }] }));
  // Two entries for three states: the change of items alone added none.
  expect(drawn).toEqual(["Hall", "Foyer"]);
});
