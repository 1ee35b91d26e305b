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
  function pageName(pageId: string): string | undefined {
    const name = documents.find(({ id }) => id === pageId)?.name;
    const namesakes = documents.filter((page) => page.name === name);
    return namesakes.length > 1
      ? `${name} ${namesakes.findIndex(({ id }) => id === pageId) + 1}`
      : name;
  }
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
          const { id, rule, severity, message, documentId, elsewhere = [] } = issue;
          const [other] = elsewhere;
          const place = documents.length > 1 ? ` · ${pageName(documentId)}` : "";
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
              {other && (
                <div className={styles.elsewhere}>
                  <TextButton tone="quiet" onClick={() => onReveal(other)}>
                    {otherPlaces(pageName(other.documentId), elsewhere.length)}
                  </TextButton>
                </div>
              )}
            </li>
          );
        })}
      </ul>
    </section>
  );
}

function otherPlaces(page = "another page", count: number): string {
  const others = count > 2 ? `${count - 1} other pages` : "another page";
  return count > 1 ? `Also on ${page} and ${others}` : `Also on ${page}`;
}
