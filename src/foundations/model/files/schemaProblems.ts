/** One reason why a file is refused. */
export interface FieldProblem {
  /** Place in the file, such as "items[0].ports[3].connector", or "(file)" for all of it. */
  field: string;
  /** Follows the field in a sentence: "must be a number". */
  message: string;
}

/** In the place of what this version finds wrong in a file of a later format */
export const newerFileProblem: FieldProblem = {
  field: "it",
  message: "was saved by a newer version of Lumora. Update Lumora to read it",
};

/** What a compiled schema check reports for one failed rule. */
interface SchemaError {
  /** A JSON pointer: "/items/0/ports/3". */
  instancePath: string;
  keyword: string;
  params: Record<string, unknown>;
  message?: string;
}

/** The problems of a refused value; `refusal` says it when the check names no reason. */
export function schemaProblems(
  errors: readonly SchemaError[] | null | undefined,
  refusal: string,
): FieldProblem[] {
  if (!errors?.length) return [{ field: "(file)", message: refusal }];
  return errors.map((error) => ({
    field: problemFieldPath(error),
    message: error.message || "is invalid",
  }));
}

/** A missing property is named itself, not the record that lacks it. */
function problemFieldPath({ instancePath, keyword, params }: SchemaError): string {
  const segments = instancePath.split("/").filter((segment) => segment !== "");
  if (keyword === "required") segments.push(String(params.missingProperty));
  const path = segments.map((segment) => (/^\d+$/.test(segment) ? `[${segment}]` : `.${segment}`));
  return path.join("").replace(/^\./, "") || "(file)";
}
