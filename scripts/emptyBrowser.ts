/** One browser runs many test files in a row. What one of them has stored must not steer the next. */
localStorage.clear();
sessionStorage.clear();
