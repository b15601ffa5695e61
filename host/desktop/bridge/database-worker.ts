/*
 * Script of the database's threads: it serves them the shared operations.
 */
import { serveDatabase } from '../../database/serve-database.ts';
import { databaseOperations } from './database-operations.ts';

serveDatabase(databaseOperations);
