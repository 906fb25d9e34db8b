// Replaced by the `mapData` option of a test.
export default {};
