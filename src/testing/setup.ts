// Runs before each test file of the pages.
import 'fake-indexeddb/auto';
