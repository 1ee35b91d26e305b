/*
 * Lists the issues of the design checks as buttons, each of which hands its whole issue back to
 * the owner. The panel keeps no state and runs no checks: issues, pages, closing and revealing all
 * come from outside.
 */
import type { SchematicDocument } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import type { DesignCheckIssue } from "../../model/checks/designIssues";
import styles from "./DesignChecksPanel.module.css";

/** Each issue leads to its place on the drawing. */
export function DesignChecksPanel({
  issues,
  documents,
  onReveal,
  onClose,
}: {
  issues: readonly DesignCheckIssue[];
  documents: readonly Pick<SchematicDocument, "id" | "name">[];
  onReveal: (issue: DesignCheckIssue) => void;
  onClose: () => void;
}) {
  // Issues carry just the id of their page, so the names are looked up here once per render
  // instead of searching the pages for each issue.
  const pageNames = new Map(documents.map(({ id, name }) => [id, name]));
  return (
    <section className={styles.panel} aria-label="Design checks" data-ground="raised">
      <div className={styles.head}>
        <h3>Design checks</h3>
        <TextButton tone="quiet" onClick={onClose}>
          Close
        </TextButton>
      </div>
      {issues.length === 0 && <p className={styles.none}>No issues found.</p>}
      <ul>
        {issues.map((issue) => {
          const { id, rule, severity, message, documentId } = issue;
          // The page is named only where there is a choice: with one page the line ends after the
          // rule, with two it reads like "some rule · Page 2".
          const place = documents.length > 1 ? ` · ${pageNames.get(documentId)}` : "";
          return (
            <li key={`${documentId}:${id}`}>
              <button
                type="button"
                className={styles.issue}
                data-severity={severity}
                data-check-issue={id}
                data-check-rule={rule}
                data-check-document={documentId}
                onClick={() => onReveal(issue)}
              >
                {message}
                <small>
                  {rule.replaceAll("-", " ")}
                  {place}
                </small>
              </button>
            </li>
          );
        })}
      </ul>
    </section>
  );
}
