// @vitest-environment happy-dom

import { act } from "react";
import { expect, test } from "vitest";
import { create } from "zustand";
import { mount } from "../../../../tests/fixtures/mount";
import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import { useStableSelector } from "./stableValue";

test.each([
  [Number.NaN, Number.NaN, true],
  [[], {}, false],
  [{ a: 1, b: [2] }, { b: [2], a: 1 }, true],
  [{ a: undefined }, { b: undefined }, false],
  [[1, 2], [1], false],
  [null, {}, false],
  [new Set(["a", "b"]), new Set(["b", "a"]), true],
  [new Set(["a"]), new Set(["b"]), false],
  [new Set(), {}, false],
])("isSameTree of %j and %j", (a, b, equal) => {
  expect(isSameTree(a, b)).toBe(equal);
});

test("a component is drawn again only when what it selected holds something else", () => {
  const usePages = create(() => ({ pages: [{ name: "Hall", items: 0 }] }));
  const drawn: string[] = [];
  function Names() {
    const names = usePages(useStableSelector(({ pages }) => pages.map(({ name }) => name)));
    drawn.push(names.join());
    return null;
  }
  mount(<Names />);
  act(() => usePages.setState({ pages: [{ name: "Hall", items: 1 }] }));
  act(() => usePages.setState({ pages: [{ name: "Foyer", items: 1 }] }));
  expect(drawn).toEqual(["Hall", "Foyer"]);
});
